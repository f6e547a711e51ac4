import { plainTime } from '@/core/utils/plain-time'

/** "2024-05-08 14:03:09" as "05-08 14:03"; what is no time stays as it is. */
export const shortTime = (text: string) => plainTime(text)?.slice('2024-'.length, -':09'.length) ?? text
