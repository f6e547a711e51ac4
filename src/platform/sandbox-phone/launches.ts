/*
 * Hands the launches that the sandbox tells of to `relaunch`, from `markReady` on.
 */
import { relaunch } from '../phone/launches'
import { sandbox } from './sandbox-line'

export const launches = {
  async markReady() {
    sandbox.told<{ link?: string, shortcut?: string }>('launch').listen(relaunch)
  },
}
