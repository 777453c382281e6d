/**
 * Returns the result of `work`, or undefined if it takes longer than `most` ms. The work then continues, but its result
 * is ignored.
 */
export async function withinTime<Result>(work: Promise<Result>, most: number): Promise<Result | undefined> {
  let timer: ReturnType<typeof setTimeout> | undefined
  const end = new Promise<undefined>(done => (timer = setTimeout(() => done(undefined), most)))
  try {
    return await Promise.race([work, end])
  } finally {
    clearTimeout(timer)
  }
}
