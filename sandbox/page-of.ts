/** A part of a list. Pages count from 1. */
export const pageOf = <T>(all: readonly T[], page: number, size: number) => all.slice((page - 1) * size, page * size)
