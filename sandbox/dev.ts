/*
 * Creates one sandbox, lets three modules act in its world, among them the publishers who answer
 * by themselves, and exports its handlers for a Node server.
 */
import { getRequestListener } from '@hono/node-server'
import { playPublishers } from './conversations/publishers'
import { recommendProjects } from './projects/recommendations'
import { reviewProjects } from './publishing/review'
import { createSandbox } from './sandbox'

const { app, phones, world } = createSandbox()
recommendProjects(world)
playPublishers(world)
reviewProjects(world)
export const listen = getRequestListener(app.fetch)
export const { upgrade } = phones
export const hangUp = () => phones.hangUp()
