import { getRequestListener } from '@hono/node-server'
import { createSandbox } from './sandbox'

process.loadEnvFile('.env')
export const listen = getRequestListener(createSandbox().app.fetch)
