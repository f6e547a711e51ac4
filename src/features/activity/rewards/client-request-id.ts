/** Names one request. The back end tells those of pages that report a task themselves by their form: the time and a number. */
export const clientRequestId = (taskCode?: string) =>
  taskCode === 'BROWSE_PROJECT' || taskCode === 'CLEAN_CACHE' ? makeClientRequestId() : crypto.randomUUID()

const makeClientRequestId = () => `${Date.now()}${String(Math.floor(Math.random() * 999_999)).padStart(6, '0')}`
