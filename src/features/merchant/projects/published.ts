import { Emitter } from '@/core/emitter'

/** The merchant has published or changed a project, or may have: what shows their projects should be fresh. */
export const published = new Emitter()
