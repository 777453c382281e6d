/**
 * Measures slide shows at phone size with a slowed-down processor: each kind of transition, and the memory of a show.
 */
import type { PresentationEditor } from '../src/engine/slide/editor/presentation-editor'
import type { SlideShowPlayer } from '../src/engine/slide/show/slide-show-player'
import { serveSlowPhones } from './support/slow-phone'

interface SlidesWindow {
  readonly editor: PresentationEditor
}

const phones = await serveSlowPhones()
const { page, measure } = await phones.open('editor91/debug/slides.html')

/** Records all canvases, including those that are not part of the page. */
await page.evaluate(() => {
  // Weak references keep the record itself from holding canvases in memory. One that was collected
  // counts as zero in the sum below.
  const canvases: WeakRef<HTMLCanvasElement>[] = []
  // The original function is kept for the replacement to call. It must stay bound to the document,
  // because browsers reject the call without it.
  const create = document.createElement.bind(document)
  document.createElement = ((name: string) => {
    const element = create(name)
    if (element instanceof HTMLCanvasElement) canvases.push(new WeakRef(element))
    return element
  }) as typeof document.createElement
  // Each call of `evaluate` has its own scope, so the list is put on the window for `megabytes` to
  // find.
  Object.assign(window, { canvases })
})
const megabytes = () =>
  page.evaluate(() => {
    const { canvases } = window as unknown as { canvases: WeakRef<HTMLCanvasElement>[] }
    const pixels = canvases.reduce(
      (sum, reference) => sum + (reference.deref()?.width ?? 0) * (reference.deref()?.height ?? 0),
      0,
    )
    return Math.round((pixels * 4) / 1e6)
  })

const start = async (type: number, option?: number): Promise<void> => {
  await page.evaluate(
    ({ type, option }) => {
      const { editor } = window as unknown as SlidesWindow
      // The transition is set on slide 6, but the show starts at 5, so the next step forward plays
      // it.
      editor.zyl_goToSlide(6)
      editor.zyl_setSlideTransition({ type, option: option as never, duration: 2000 } as never)
      void editor.zyl_startShow(5)
    },
    { type, option },
  )
  // The show gets time to appear and to prepare the transition, so neither is part of the measured
  // step.
  await page.waitForTimeout(2500)
}

const show = async (name: string, type: number, option?: number): Promise<void> => {
  await start(type, option)
  let most = 0
  await measure(name, async () => {
    await page.keyboard.press('ArrowRight')
    // Four looks at 600 ms each take at least 2.4 s and so cover the transition of 2 s. The
    // largest sum counts, since canvases may exist only while it runs.
    for (let part = 0; part < 4; part++) {
      await page.waitForTimeout(600)
      most = Math.max(most, await megabytes())
    }
  })
  await measure('at rest', () => page.waitForTimeout(1500))
  console.log(`canvases: ${most} MB`)
  // The show must end before the next one starts in the same page.
  await page.evaluate(() => (window as unknown as SlidesWindow).editor.zyl_endShow())
}

const names = ['fade', 'push', 'wipe', 'split', 'uncover', 'cover', 'clock', 'zoom']
// The position in the list gives the type, from 1 for `fade` to 8 for `zoom`, so the order of the
// names matters.
for (const [index, name] of names.entries()) await show(name, index + 1)

// Adds 26 shapes to a slide with four, and duplicates the slide.
await page.evaluate(() => {
  const { editor } = window as unknown as SlidesWindow
  editor.zyl_goToSlide(5)
  const presets = ['ellipse', 'star5', 'roundRect', 'heart', 'cloud']
  for (let count = 0; count < 26; count++) editor.AddShapeOnCurrentPage(presets[count % presets.length]!)
  // The copy has the same drawings as its original, so the morph finds a partner for each of them.
  editor.zyl_duplicateSlides()
})
const morph = 9
for (const [name, option] of [
  ['morph of 30 drawings', 20],
  ['morph by letters', 22],
] as const) {
  await start(morph, option)
  const time = await page.evaluate(() => {
    const { editor } = window as unknown as SlidesWindow
    const player = editor.page?.cover as SlideShowPlayer
    // What was prepared during the wait in `start` is dropped, so the click has to do all the work
    // itself.
    player.transition.forget()
    const begin = performance.now()
    player.clicked()
    // The clock runs inside the page and covers only what the click does before it returns, not
    // later frames or messages between script and browser.
    const end = performance.now()
    editor.zyl_endShow()
    return end - begin
  })
  console.log(`${name}, when nothing was prepared: ${time.toFixed(0)} ms`)
  // The same morph is measured again from a new start, now with time to prepare.
  await show(name, morph, option)
}
await phones.close()
