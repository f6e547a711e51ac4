/*
 * Registers two POST routes: one pages through the world's people as avatar and nickname, the
 * other answers with one fixed project.
 */
import type { endpoints } from './endpoint'

export function projects(user: ReturnType<typeof endpoints>) {
  // Pages count from 1: page 2 of size 10 takes indexes 10 to 19.
  user('POST', '/app/project/visitor/list', { body: { projectId: 'id', type: 'int', page: 'int', size: 'int' } }, ({ world, body }) => ({
    items: world.people.slice((body.page - 1) * body.size, body.page * body.size).map(({ avatar, nickname }) => ({ avatar, nickname })),
  }))
  user('POST', '/app/project/ad/trending', { body: { size: 'int' } }, () => [{ type: 1, project: { id: 1001, title: '周末书店店员' } }])
}
