import { StorageUtil } from '@/core/storage/storage-util'

const ACCEPTED = 'xj_agreement_accepted'

/** To the privacy terms. Before it, nothing that the app knows leaves the phone. */
export const hasConsented = () => StorageUtil.getBool(ACCEPTED) === true
export const consent = () => StorageUtil.setBool(ACCEPTED, true)
