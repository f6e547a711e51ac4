/** Of calls that overtake one another, each ends with the newest: who has asked finds what is true now. */
export function untilNewest<Args extends unknown[]>(ask: (...args: Args) => Promise<void>) {
  let newest: Promise<void> | undefined
  return (...args: Args): Promise<void> => {
    const own: Promise<void> = ask(...args).then(() => own === newest ? undefined : newest)
    return newest = own
  }
}
