/**
 * Measures animations at phone size with a slowed-down processor: 10 of 30 drawings that move at once, and a title that
 * appears letter by letter.
 */
import type { PresentationEditor } from '../src/engine/slide/editor/presentation-editor'
import { serveSlowPhones } from './support/slow-phone'

interface SlidesWindow {
  readonly editor: PresentationEditor
}

const phones = await serveSlowPhones()
const { page, measure } = await phones.open('editor91/debug/slides.html?animations')

const play = async (name: string, slide: number, step: () => Promise<void>): Promise<void> => {
  await page.evaluate(index => {
    const { editor } = window as unknown as SlidesWindow
    editor.zyl_goToSlide(index)
    void editor.zyl_startShow(index)
  }, slide)
  await page.waitForTimeout(3000)
  await measure(name, async () => {
    await step()
    await page.waitForTimeout(2500)
  })
  await measure('at rest', () => page.waitForTimeout(1500))
  await page.evaluate(() => (window as unknown as SlidesWindow).editor.zyl_endShow())
}

// The title appears with its slide, so going back to the slide animates it again.
await play('a title by letters', 0, async () => {
  await page.keyboard.press('ArrowRight')
  await page.keyboard.press('ArrowLeft')
})

await page.evaluate(async () => {
  const { editor } = window as unknown as SlidesWindow
  editor.zyl_goToSlide(3)
  editor.AddSlide()
  const presets = ['ellipse', 'star5', 'roundRect', 'heart', 'cloud']
  for (let count = 0; count < 30; count++) {
    editor.AddShapeOnCurrentPage(presets[count % presets.length]!)
    // Every third drawing turns. All of them start with the first tap.
    if (count % 3 > 0) continue
    await editor.zyl_addAnimation(0, 8)
    if (count > 0) await editor.zyl_setAnimation({ start: 'withPrevious' })
  }
})
await play('10 of 30 drawings turn', 4, () => page.keyboard.press('ArrowRight'))
await phones.close()
