/** The link that started the app. The splash page keeps it here until the main frame takes it. */
export const initialLink: { value?: string } = {}
