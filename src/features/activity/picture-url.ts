const drawings: Record<string, string> = import.meta.glob('@/assets/activity/task-*.svg', { eager: true, query: '?url', import: 'default' })

/** Where a task's picture lies. The back end gives an address, or names one of the app's own drawings. */
export const pictureUrl = (name: string) => name.startsWith('http') ? name : drawings[`/src/assets/activity/${name}`] ?? ''
