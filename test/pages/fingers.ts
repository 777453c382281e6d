import { setTimeout as wait } from 'node:timers/promises'
import type { Page } from 'playwright-core'

export type Finger = readonly [x: number, y: number]

/** Time between two events of a moving finger, in ms. */
const INTERVAL = 16

/**
 * Returns a function that sends real touch events, which the scripts of a page can't create. Without `rest`, the events
 * don't wait for the page. On a busy machine, a tapping or moving finger would otherwise rest so long that it selects
 * something. There, events also arrive in bursts, so they carry the times of an even movement.
 */
export async function fingersOf(page: Page) {
  const session = await page.context().newCDPSession(page)
  /**
   * Puts the fingers down, lets them rest for `rest` ms, and moves them to `to` and then to each position in `next`.
   */
  return async (
    from: readonly Finger[],
    to: readonly Finger[],
    { rest = 0, steps = 10, next = [] as readonly (readonly Finger[])[] } = {},
  ) => {
    let time = Date.now()
    const send = (type: 'touchStart' | 'touchMove' | 'touchEnd', fingers: readonly Finger[]) =>
      session.send('Input.dispatchTouchEvent', {
        type,
        timestamp: time / 1000,
        touchPoints: fingers.map(([x, y], id) => ({ x, y, id })),
      })
    const sent = [send('touchStart', from)]
    if (rest > 0) {
      await sent[0]
      // The timer runs in the page, so it ends after the editor's own timer, however busy the machine is.
      await page.evaluate(duration => new Promise(done => setTimeout(done, duration)), rest)
      time = Date.now()
    }
    let start = from
    for (const end of [to, ...next]) {
      for (let step = 1; step <= steps; step++) {
        const between = (a: number, b: number) => a + ((b - a) * step) / steps
        const fingers = start.map(([x, y], i): Finger => [between(x, end[i]![0]), between(y, end[i]![1])])
        time += INTERVAL
        sent.push(send('touchMove', fingers))
        await wait(INTERVAL)
      }
      start = end
    }
    sent.push(send('touchEnd', []))
    await Promise.all(sent)
  }
}

/**
 * Returns a function that taps with a time in ms since 1970, for pages that distinguish double taps. Their time doesn't
 * depend on how busy the machine is.
 */
export async function timedTaps(page: Page) {
  const session = await page.context().newCDPSession(page)
  return async ([x, y]: Finger, time: number) => {
    const send = (type: 'touchStart' | 'touchEnd', touchPoints: { x: number; y: number }[]) =>
      session.send('Input.dispatchTouchEvent', { type, timestamp: time / 1000, touchPoints })
    // If a busy page had to respond between the two events, the finger would rest so long that it selects.
    await Promise.all([send('touchStart', [{ x, y }]), send('touchEnd', [])])
  }
}
