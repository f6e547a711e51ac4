/** A merchant's account in the IM cloud, from their id or from the account itself. */
export const merchantImId = (id: string) => id && !id.startsWith('mch_') ? `mch_${id}` : id

/** The service itself, as it recommends projects. */
export const isAdministrator = (userID: string) => userID.includes('administrator')
export const isCustomerServiceId = (userID: string) => userID === '@customer_service_account' || userID.includes('cs_')
