import { shallowRef } from 'vue'

/** The launcher's publish shortcut was used. The merchant frame answers it as soon as it can. */
export const publishAsked = shallowRef(false)
