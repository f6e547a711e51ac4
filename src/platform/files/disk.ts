/** What the browser keeps things with; nothing where it has none, or where the person has forbidden it. */
export function allowed<T>(get: () => T): T | undefined {
  try {
    return get() ?? undefined
  } catch {
    return undefined
  }
}

export const disk = allowed(() => localStorage)
/** Outlives a restart of the app in the same window. */
export const windowDisk = allowed(() => sessionStorage)
/** Who may not store may not lock either. Pages that are not secure have none. */
export const locks = disk && allowed(() => navigator.locks)
