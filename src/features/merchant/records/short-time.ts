/** "2024-05-08 14:03:09" as "05-08 14:03"; what is no such time stays as it is. */
export const shortTime = (text: string) => text.replace(/^\d{4}-(\d\d-\d\d)[ T](\d\d:\d\d).*$/, '$1 $2')
