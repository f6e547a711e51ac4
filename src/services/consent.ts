import { StorageUtil } from '@/core/storage/storage-util'

const ACCEPTED = 'xj_agreement_accepted'

/** Whether the person has agreed to the privacy terms. Before that, nothing that the app knows leaves the phone. */
export const hasConsented = () => StorageUtil.getBool(ACCEPTED) === true
export const consent = () => StorageUtil.setBool(ACCEPTED, true)
