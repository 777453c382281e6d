/** Measures what a typed letter costs, in the text area that the keyboard sees and on the page. */
import { launchChromium } from '../test/pages/chromium'
import { servePages } from '../test/pages/serve-pages'
import type { WordEditor } from '../src/engine/word/editor/word-editor'
import type { TextInputTarget } from '../src/engine/common/input/text-input/input-target'
import { type MirrorArea, TextMirror } from '../src/engine/common/input/text-input/text-mirror'
import { openOnPhone, typeLetters } from './support/typed-letters'

/**
 * A plain object in place of a text area, so the first part needs no browser and measures the
 * mirror alone.
 */
const area: MirrorArea = {
  value: '',
  selectionStart: 0,
  selectionEnd: 0,
  selectionDirection: 'none',
  setSelectionRange(start, end) {
    area.selectionStart = start ?? 0
    area.selectionEnd = end ?? 0
  },
}

for (const length of [1_000, 10_000_000]) {
  const [before, after] = ['word '.repeat(length / 10), 'word '.repeat(length / 10)]
  let typed = ''
  const target: TextInputTarget = {
    // `before` is cut before it is joined, so the cost of this target doesn't grow with the text.
    // With max 4, 'word word ' and the typed 'xx' become 'ord xx' and then 'd xx'.
    textAroundCaret: max => ({ before: (before.slice(-max) + typed).slice(-max), after: after.slice(0, max) }),
    replaceAroundCaret: (removed, _after, text) =>
      void (typed = (typed.slice(0, typed.length - removed) + text).slice(-400)),
    endComposition() {},
    inputKind: () => 'text',
  }
  const mirror = new TextMirror(area, () => {})
  mirror.setTarget(target)
  const letters = 100_000
  const start = performance.now()
  // Plays the part of the browser: the value and the caret change first, and the mirror is told
  // afterwards, as with a real input event.
  for (let i = 0; i < letters; i++) {
    const caret = area.selectionEnd
    area.value = `${area.value.slice(0, caret)}x${area.value.slice(caret)}`
    area.setSelectionRange(caret + 1, caret + 1)
    mirror.handleInput(undefined)
  }
  const microseconds = ((performance.now() - start) * 1000) / letters
  console.log(`a letter typed into ${length} characters`.padEnd(52), `${microseconds.toFixed(2).padStart(8)} µs`)
}

const site = await servePages({ minify: true })
const browser = await launchChromium()
const open = await openOnPhone(browser, new URL('editor91/debug/word_document.html', site.siteAddress).href)
const { page } = open
await page.waitForSelector('body[data-ready]')
await page.waitForTimeout(5000)
await page.touchscreen.tap(200, 400)
await page.keyboard.press('Control+Home')
await page.keyboard.press('ArrowDown')
// The tap and the keys cause work of their own, which this pause keeps out of the first round.
await page.waitForTimeout(1000)
await page.evaluate(() => {
  const { editor } = window as unknown as { editor: WordEditor }
  const { pictures } = editor.page!
  const bands: number[] = []
  const pageChanged = pictures.pageChanged.bind(pictures)
  // Notes the height of what has changed, a band or else the whole page, and passes the call on to
  // the bound original, so the page is drawn as before.
  pictures.pageChanged = (index, height, band) => {
    bands.push(band ? band.bottom - band.top : height)
    pageChanged(index, height, band)
  }
  Object.assign(window, { bands })
})
const word = 'a word of some length'
for (const round of [1, 2, 3]) {
  const { frames, letters: drawn, work } = await typeLetters(browser, open, word)
  // `splice(0)` empties the array in place, so a round gets only its own bands while the wrapper
  // goes on filling the same array.
  const bands = await page.evaluate(() => (window as unknown as { bands: number[] }).bands.splice(0))
  const height = bands.reduce((sum, band) => sum + band, 0) / bands.length
  console.log(
    `${word.length} letters at the start of a text, round ${round}: ${frames} frames, ${drawn} letters drawn, ` +
      `${bands.length} bands of ${height.toFixed(0)} mm, ${(work / word.length).toFixed(1)} ms each`,
  )
}
await browser.close()
await site.stop()
