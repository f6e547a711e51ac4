/** The browser's storage; nothing where the person has forbidden it. */
export const disk: Storage | undefined = (() => {
  try {
    return globalThis.localStorage
  } catch {
    return undefined
  }
})()
