import { StorageUtil } from '@/core/storage/storage-util'

const KEY = 'search_history'
const MOST = 15

/** What has been searched for on this phone, newest first. */
export const SearchHistory = {
  read(): readonly string[] {
    try {
      const words: unknown = JSON.parse(StorageUtil.getString(KEY) ?? '[]')
      return Array.isArray(words) && words.every(word => typeof word === 'string') ? words : []
    } catch {
      return []
    }
  },

  add(word: string): readonly string[] {
    const words = [word, ...SearchHistory.read().filter(other => other !== word)].slice(0, MOST)
    void StorageUtil.setString(KEY, JSON.stringify(words))
    return words
  },

  clear(): readonly string[] {
    void StorageUtil.remove(KEY)
    return []
  },
}
