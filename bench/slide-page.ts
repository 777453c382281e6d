/**
 * Measures how long fingers and the keyboard wait for the page of presentations, at phone size with a slowed-down
 * processor.
 */
import type { PresentationEditor } from '../src/engine/slide/editor/presentation-editor'
import { serveSlowPhones } from './support/slow-phone'

interface SlidesWindow {
  readonly editor: PresentationEditor
}

const phones = await serveSlowPhones()

for (const talk of ['short', 'long']) {
  // Each talk gets a newly opened page, so nothing selected or added in the short one is left in
  // the long one.
  const phone = await phones.open(`editor91/debug/slides.html?${talk}`)
  const { page, touch } = phone
  const measure = (name: string, act: () => Promise<void>) => phone.measure(`${talk} talk, ${name}`, act)
  const swipe = async (
    from: readonly [x: number, y: number],
    distance: readonly [x: number, y: number],
  ): Promise<void> => {
    await touch('touchStart', from)
    // The finger covers the distance in eight equal steps, each sent after the one before. From
    // 500 by -250, it passes 468.75 and 437.5 and ends at 250.
    for (let step = 1; step <= 8; step++)
      await touch('touchMove', [from[0] + (distance[0] * step) / 8, from[1] + (distance[1] * step) / 8])
    await touch('touchEnd')
    // Movement that goes on after the finger is lifted gets time to end. This wait is part of the
    // measured action.
    await page.waitForTimeout(600)
  }

  await measure('turning', async () => {
    for (let slide = 0; slide < 4; slide++) await swipe([200, 500], [0, -250])
  })
  await measure('zooming', phone.zoomIn)
  // The zoom is reset outside the measurements, so the flings start with the whole slide in view.
  await page.evaluate(() => (window as unknown as SlidesWindow).editor.zyl_zoomToFitPage())
  await measure('small slides', async () => {
    for (let fling = 0; fling < 4; fling++) await swipe([350, 800], [-300, 0])
  })
  /** Returns the middle of the first drawing of this kind on the current slide, in pixels of the page. */
  const middleOf = (kind: string) =>
    page.evaluate(kind => {
      // This function runs in the page and can't see variables of the script, so the kind is
      // passed as an argument. It throws if the slide has no such drawing.
      const { presentation, page: shown } = (window as unknown as SlidesWindow).editor
      const { left, top, right, bottom } = presentation.currentPage!.drawings.find(
        drawing => drawing.kind === kind,
      )!.bounds
      // `toScreen` gives a place within the view of the slide, so the corner of that view is added
      // to get a place on the page.
      const view = shown!.slide.view.getBoundingClientRect()
      const { x, y } = shown!.slide.toScreen({ x: (left + right) / 2, y: (top + bottom) / 2 })
      return [view.left + x, view.top + y] as const
    }, kind)
  await page.touchscreen.tap(...(await middleOf('shape')))
  await measure('typing', async () => {
    // The 63 characters are sent one at a time, each after the one before is done, like real
    // typing.
    for (const letter of 'The quick brown fox. '.repeat(3)) await page.keyboard.type(letter)
  })
  await page.evaluate(async () => {
    const { editor } = window as unknown as SlidesWindow
    // The picture is drawn in the page and passed as a data URL, so no file or server affects the
    // result.
    const canvas = Object.assign(document.createElement('canvas'), { width: 1200, height: 900 })
    canvas.getContext('2d')!.fillRect(100, 100, 1000, 700)
    editor.AddSlide()
    await editor.AddImageUrl([canvas.toDataURL()])
  })
  // The picture has to be on the slide before its middle is looked up.
  await page.waitForTimeout(1000)
  const picture = await middleOf('picture')
  await page.touchscreen.tap(...picture)
  await page.waitForTimeout(1000)
  await measure('dragging', () => swipe(picture, [80, 60]))
  // Work that the drag leaves behind should not count as the cost of an idle page.
  await page.waitForTimeout(3000)
  await measure('idle', () => page.waitForTimeout(5000))
  // Each pixel takes four bytes, so a canvas of 1000 × 1000 counts as 4 MB. Only canvases attached
  // to the document are found here.
  const pixels = await page.evaluate(() =>
    [...document.querySelectorAll('canvas')].reduce((sum, { width, height }) => sum + width * height, 0),
  )
  console.log(`${talk} talk, canvases on the page: ${((pixels * 4) / 1e6).toFixed(0)} MB`)
  await page.context().close()
}

await phones.close()
