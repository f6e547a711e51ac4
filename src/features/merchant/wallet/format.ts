import { plainTime } from '@/core/utils/plain-time'

/** The number that a text holds; 0 when there is none. */
export const numberIn = (text: string | null) => Number(text) || 0

/** 12 as "12", 12.5 as "12.50". */
export const formatAmount = (amount: number) => Number.isInteger(amount) ? String(amount) : amount.toFixed(2)

/** "2024-05-01 10:02:03" as "2024.05.01 10:02:03". What is no time stays as it is. */
export const formatTime = (text: string) => plainTime(text)?.replaceAll('-', '.') ?? text
