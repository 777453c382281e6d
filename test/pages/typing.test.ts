/*
 * Checks what the editor's debug page makes of the input that keyboards and input methods send:
 * compositions, corrections, editing commands and moved cursors. A typical test taps a paragraph
 * to place the cursor, sends input through `user` and compares the text of the paragraphs. The
 * tests rely on the sample text, in which paragraph 1 is empty and paragraph 2 begins with `A
 * finger`. Offsets in the text area are one higher than in the paragraph, because a line feed
 * comes first.
 */
import { describe, expect } from 'vitest'
import type { TextInputArea } from '../../src/engine/common/input/text-input/text-input-area'
import { test } from './input-user'

declare const ZylCommon: { g_inputContext: TextInputArea }

describe('typing', () => {
  test('a composition becomes one text, which a single undo removes', async ({ user }) => {
    await user.tapParagraph(1)
    // These are the stages of spelling a word, and each replaces the one before. The single click
    // on undo must take back all of them together with the conversion below, not just the last
    // step.
    for (const text of ['k', 'か', 'かn', 'かな']) await user.compose(text)
    expect(await user.paragraph(1)).toBe('かな')
    await user.compose('仮名')
    await user.commit('仮名')
    expect(await user.paragraph(1)).toBe('仮名')
    await user.page.click('#undo')
    expect(await user.paragraph(1)).toBe('')
  })

  test('a correction by the keyboard replaces the word', async ({ user }) => {
    await user.tapParagraph(1)
    // With the line feed at 0, `s` is at 1, `t` at 4 and the end of the text at 7. So the range
    // from 4 to 7 covers just `teh`.
    await user.page.keyboard.type('so teh')
    // The keyboard sees a line feed before the paragraph.
    await user.compose('the', { start: 4, end: 7 })
    await user.commit('the ')
    expect(await user.paragraph(1)).toBe('so the ')
  })

  test('a composition ends when the user taps elsewhere', async ({ user }) => {
    await user.tapParagraph(1)
    await user.compose('one')
    // Nothing has committed `one`, so the tap has to leave it in its paragraph. The next
    // composition starts in front of the text of paragraph 2.
    await user.tapParagraph(2)
    await user.compose('two')
    await user.commit('two')
    expect([await user.paragraph(1), await user.paragraph(2)]).toEqual(['one', expect.stringMatching(/^twoA finger/)])
  })

  test('Backspace joins paragraphs, and the soft Enter key splits them', async ({ user }) => {
    await user.tapParagraph(2)
    // Soft keyboards delete text without pressing a key.
    await user.page.evaluate(() => document.execCommand('delete'))
    // Paragraph 1 was empty, so the joined paragraph begins with the text of paragraph 2. The
    // cursor stays at the seam, which is where `up` lands.
    expect(await user.paragraph(1)).toMatch(/^A finger/)
    await user.commit('up')
    await user.page.evaluate(() => document.execCommand('insertLineBreak'))
    expect([await user.paragraph(1), await user.paragraph(2)]).toEqual(['up', expect.stringMatching(/^A finger/)])
  })

  test('Enter during a composition splits the paragraph after the composed text', async ({ user }) => {
    await user.tapParagraph(1)
    await user.compose('one')
    await user.page.keyboard.press('Enter')
    for (const text of ['t', 'two']) await user.compose(text)
    expect([await user.paragraph(1), await user.paragraph(2)]).toEqual(['one', 'two'])
  })

  test('a soft Backspace key that is held down deletes whole words', async ({ user }) => {
    await user.tapParagraph(1)
    await user.commit('one two three')
    // Leaves `one two thre`. The next command then removes the rest of the word, but not the space
    // before it.
    await user.pressSoftBackspace('deleteBackward')
    await user.pressSoftBackspace('deleteWordBackward')
    expect(await user.paragraph(1)).toBe('one two ')
  })

  test('the cursor follows when the keyboard moves it', async ({ user }) => {
    await user.tapParagraph(1)
    await user.page.keyboard.type('one two')
    // The line feed and `one` with its space fill 0 to 4, so 5 is just before `two`.
    await user.select(5, 5)
    await user.commit('and ')
    expect(await user.paragraph(1)).toBe('one and two')
  })

  test('the cursor is after a letter that was typed inside a word', async ({ user }) => {
    await user.tapParagraph(1)
    await user.commit('helo')
    await user.select(4, 4)
    // Keyboards include the whole word in the composition, and then put the cursor back.
    await user.compose('hello', { start: 1, end: 5 })
    await user.select(5, 5)
    expect([await user.paragraph(1), await user.marked('composed')]).toEqual(['hello', 'hell'])
  })

  test('words selected by sliding on the Backspace key are deleted, and nothing else', async ({ user }) => {
    await user.tapParagraph(1)
    await user.commit('one two')
    for (const start of [5, 1, 0]) await user.select(start, 8)
    expect(await user.marked('selected')).toBe('one two')
    await user.commit('')
    expect(await user.paragraph(1)).toBe('')
    expect(await user.paragraph(2)).toMatch(/^A finger/)
  })

  test('the command to select all selects the whole text', async ({ user }) => {
    await user.tapParagraph(1)
    await user.page.evaluate(() => document.execCommand('selectAll'))
    await user.frame()
    expect(await user.marked('selected')).toMatch(/^Type here[^]*scroll past\.$/)
  })

  test('a tap sets the focus while the web view still allows a keyboard to open', async ({ user }) => {
    // Not awaited yet: the listener has to be in place before the tap, because the activation must
    // be read at the moment of the focus.
    const focused = user.page.evaluate(
      () =>
        new Promise(resolve => {
          const area = document.querySelector('textarea')
          area?.addEventListener('focus', () => resolve([area.inputMode, navigator.userActivation.isActive]))
        }),
    )
    await user.tapParagraph(1)
    expect(await focused).toEqual(['text', true])
    await user.frame()
    expect(await user.page.evaluate(() => document.activeElement?.tagName)).toBe('TEXTAREA')
  })
})

test('the text area grows with the cursor that it covers', async ({ openPage }) => {
  const page = await openPage('editor91/debug/input_debug.html', { isMobile: false, hasTouch: false })
  const sizes = await page.evaluate(() =>
    [120, 30, 32, 33].map(height => {
      const [caret, area] = [document.getElementById('caret')!, document.querySelector('textarea')!]
      caret.style.height = `${height}px`
      ZylCommon.g_inputContext.move()
      return [height, area.parentElement?.style.height, area.style.fontSize]
    }),
  )
  expect(sizes).toEqual([
    [120, '110px', '110px'],
    [30, '50px', '40px'],
    [32, '50px', '40px'],
    [33, '50px', '43px'],
  ])
})

test('a forwarded key looks the same as a pressed one', async ({ user }) => {
  const result = await user.page.evaluate(() => {
    const keys: unknown[] = []
    document.addEventListener('keydown', event => {
      keys.push(event.keyCode, event.which, event.ctrlKey, event.shiftKey)
      event.preventDefault()
    })
    // Only two properties are given, so the listener also checks that a missing `shiftKey` arrives
    // as false.
    const isTaken = ZylCommon.g_inputContext.emulateKeyDown({ keyCode: 37, ctrlKey: true })
    return { keys, isTaken }
  })
  expect(result).toEqual({ keys: [37, 37, true, false], isTaken: true })
})
