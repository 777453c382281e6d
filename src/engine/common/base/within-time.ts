/** What the work answers; undefined when it takes longer than so many milliseconds. It goes on then, but nobody hears of it. */
export async function withinTime<Result>(work: Promise<Result>, most: number): Promise<Result | undefined> {
  let timer: ReturnType<typeof setTimeout> | undefined
  const end = new Promise<undefined>(done => (timer = setTimeout(() => done(undefined), most)))
  try {
    return await Promise.race([work, end])
  } finally {
    clearTimeout(timer)
  }
}
