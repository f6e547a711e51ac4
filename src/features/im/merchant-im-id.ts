/** A merchant's account in the IM cloud, from their id or from the account itself. */
export const merchantImId = (id: string) => id && !id.startsWith('mch_') ? `mch_${id}` : id
