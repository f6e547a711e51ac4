/** The answer of `work`, or an error when it takes longer than `ms`. The work itself goes on. */
export async function within<T>(ms: number, work: Promise<T>, tooLate = new Error(`took longer than ${ms} ms`)): Promise<T> {
  let timer!: ReturnType<typeof setTimeout>
  const late = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(tooLate), ms)
  })
  try {
    return await Promise.race([work, late])
  } finally {
    clearTimeout(timer)
  }
}
