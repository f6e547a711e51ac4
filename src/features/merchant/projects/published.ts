import { Emitter } from '@/core/emitter'

/** The merchant has published or changed a project: what shows their projects should be fresh. */
export const published = new Emitter()
