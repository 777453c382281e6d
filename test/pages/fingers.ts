import { setTimeout as wait } from 'node:timers/promises'
import type { Page } from 'playwright-core'

export type Finger = readonly [x: number, y: number]

/**
 * Real touches, which the scripts of a page could not make. Without `rest` they don't wait for the page: on a busy machine, a
 * finger that taps or moves would stay where it is for so long that it selects what lies there.
 */
export async function fingersOf(page: Page) {
  const session = await page.context().newCDPSession(page)
  const send = (type: 'touchStart' | 'touchMove' | 'touchEnd', fingers: readonly Finger[]) =>
    session.send('Input.dispatchTouchEvent', { type, touchPoints: fingers.map(([x, y], id) => ({ x, y, id })) })
  /** The fingers rest, go to `to`, and then on to each of `next`. */
  return async (
    from: readonly Finger[],
    to: readonly Finger[],
    { rest = 0, steps = 10, next = [] as readonly (readonly Finger[])[] } = {},
  ) => {
    const sent = [send('touchStart', from)]
    if (rest > 0) {
      await sent[0]
      // The page's own clock: it ends after that of the editor, however busy the machine is.
      await page.evaluate(time => new Promise(done => setTimeout(done, time)), rest)
    }
    let start = from
    for (const end of [to, ...next]) {
      for (let step = 1; step <= steps; step++) {
        const between = (a: number, b: number) => a + ((b - a) * step) / steps
        const fingers = start.map(([x, y], i): Finger => [between(x, end[i]![0]), between(y, end[i]![1])])
        sent.push(send('touchMove', fingers))
        await wait(16)
      }
      start = end
    }
    sent.push(send('touchEnd', []))
    await Promise.all(sent)
  }
}
