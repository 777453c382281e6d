import type { Page } from 'playwright-core'

export type Finger = readonly [x: number, y: number]

/** Real touches, which the scripts of a page could not make. */
export async function fingersOf(page: Page) {
  const session = await page.context().newCDPSession(page)
  const send = (type: 'touchStart' | 'touchMove' | 'touchEnd', fingers: readonly Finger[]) =>
    session.send('Input.dispatchTouchEvent', { type, touchPoints: fingers.map(([x, y], id) => ({ x, y, id })) })
  return async (from: readonly Finger[], to: readonly Finger[], { rest = 0, steps = 10 } = {}) => {
    await send('touchStart', from)
    // The page's own clock: it ends after that of the editor, however busy the machine is.
    await page.evaluate(time => new Promise(done => setTimeout(done, time)), rest)
    for (let step = 1; step <= steps; step++) {
      const between = (a: number, b: number) => a + ((b - a) * step) / steps
      await send(
        'touchMove',
        from.map(([x, y], i) => [between(x, to[i]![0]), between(y, to[i]![1])]),
      )
      await page.waitForTimeout(16)
    }
    await send('touchEnd', [])
  }
}
