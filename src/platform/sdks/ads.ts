export interface Ad {
  picture: string
  text: string
}

/** The ad network refused, with a code of its own. */
export class AdError extends Error {
  constructor(readonly code: number) {
    super(`ad error ${code}`)
  }
}

/** The ad network's SDK. */
export interface Ads {
  /** Throws when it has nothing for the slot. */
  load(adId: string): Promise<Ad>
}
