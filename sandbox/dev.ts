import { getRequestListener } from '@hono/node-server'
import { createSandbox } from './sandbox'

process.loadEnvFile('.env')
const { app, phones } = createSandbox()
export const listen = getRequestListener(app.fetch)
export const { upgrade } = phones
export const hangUp = () => phones.hangUp()
