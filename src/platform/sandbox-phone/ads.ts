/*
 * Answers every ad id with one text and a picture path that holds the escaped id.
 */
import type { Ads } from '../sdks/ads'

export const ads: Ads = {
  load: async adId => ({
    picture: `/sandbox/picture/${encodeURIComponent(adId)}-750x500.svg`,
    text: '说走就走，周末去看山看海',
  }),
}
