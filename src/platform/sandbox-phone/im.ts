import { ImClient } from './im-client'
import { sandbox } from './sandbox-line'

export const im = new ImClient(sandbox)
