/*
 * Keeps a list of searched words as JSON text in storage, under a key asked from AuthService at
 * each call. Stored text that is no list of texts reads as empty.
 */
import { locator } from '@/core/locator'
import { StorageUtil } from '@/core/storage/storage-util'
import { AuthService } from '@/services/account/auth-service'

const key = () => locator.get(AuthService).ownKey('search_history')
const MOST = 15

/** What this person has searched for, newest first. */
export const SearchHistory = {
  read(): readonly string[] {
    try {
      const words: unknown = JSON.parse(StorageUtil.getString(key()) ?? '[]')
      return Array.isArray(words) && words.every(word => typeof word === 'string') ? words : []
    } catch {
      return []
    }
  },

  add(word: string): readonly string[] {
    // The old copy goes before the cut: adding b to a, b, c gives b, a, c, and a repeat costs no
    // other word its place.
    const words = [word, ...SearchHistory.read().filter(other => other !== word)].slice(0, MOST)
    void StorageUtil.setString(key(), JSON.stringify(words))
    return words
  },

  clear(): readonly string[] {
    void StorageUtil.remove(key())
    return []
  },
}
