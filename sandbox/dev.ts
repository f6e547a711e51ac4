import { getRequestListener } from '@hono/node-server'
import { playPublishers } from './conversations/publishers'
import { recommendProjects } from './projects/recommendations'
import { createSandbox } from './sandbox'

process.loadEnvFile('.env')
const { app, phones, world } = createSandbox()
recommendProjects(world)
playPublishers(world)
export const listen = getRequestListener(app.fetch)
export const { upgrade } = phones
export const hangUp = () => phones.hangUp()
