import type { BrowserContextOptions, FrameLocator, Locator, Page } from 'playwright-core'
import { expect } from 'vitest'

const samplePage = 'editor91/debug/shell_sample.html'

export const tablet: BrowserContextOptions = { viewport: { width: 820, height: 1180 } }

type OpenPage = (address: string, options?: BrowserContextOptions) => Promise<Page>

/** Opens the sample page, and returns the page and its editor frame when the document is open. */
export async function openSample(openPage: OpenPage, options?: BrowserContextOptions & { query?: string }) {
  const page = await openPage(samplePage + (options?.query ?? ''), options)
  const frame = page.frameLocator('iframe')
  const isReady = () => frame.locator('#btn-edit:not(.disabled)').waitFor()
  await isReady()
  return {
    page,
    frame,
    run: (script: string): Promise<unknown> => frame.locator('body').evaluate(script),
    /** Closes the topmost panel, menu or dialog. Returns 0 if nothing was open. */
    pressBackKey: () => page.evaluate('JS_tryClosePopup()'),
    reload: async () => {
      await page.reload()
      await isReady()
    },
  }
}

export const touchText = (frame: FrameLocator) =>
  frame.locator('#word_mobile_element').tap({ position: { x: 100, y: 100 } })

export type Sample = Awaited<ReturnType<typeof openSample>>

/** Waits until the screens have sent exactly these requests to the sample application since the last call. */
export async function expectRequests({ run }: Sample, ...expected: string[]): Promise<void> {
  await expect.poll(() => run('requests')).toEqual(expected)
  await run('requests.length = 0')
}

/** Adds the colour with which the colour wheel begins, and waits until the application has stored it. */
export async function mixColor(sample: Sample): Promise<void> {
  await sample.frame.getByText('Custom color', { exact: true }).tap()
  await sample.frame.locator('#add-new-color').tap()
  await expectRequests(sample, 'color 4f81bd')
}

export async function middleOf(element: Locator): Promise<number> {
  const box = await element.boundingBox()
  return box ? box.x + box.width / 2 : Number.NaN
}
