/*
 * Checks adding links, formatting, merging, walking, wrapping, nesting, tooltips and character
 * counting on small paragraphs. Most cases write a paragraph as text: braces enclose a hyperlink,
 * a slash separates runs, square brackets enclose the selection and a bar marks the cursor. The
 * notation is parsed into real items, one operation is called, and the result is compared as
 * notation again or as the texts of the runs. The tests build their own paragraphs, but
 * registering content controls changes state that outlasts its test.
 */
import { expect, test } from 'vitest'
import { TestContainer } from '../paragraph/container.test-model'
import { describe, textParagraph } from '../paragraph/paragraph.test-model'
import { runsOf } from '../paragraph/paragraph-content'
import { createTextRun } from '../fields/field-result'
import type { ParagraphItem } from '../item-contract'
import { CParagraphContentPos } from '../cursor/content-pos'
import { CRunProps } from '../props/run-props'
import { CDocColor } from '../props/doc-color'
import type { TextRequest } from '../run/run-text'
import { addHyperlink } from './add-hyperlink'
import { mergeIntoOneRun } from './container-editing'
import { getSelectedRunProps } from './container-formatting'
import { checkAround, visitRuns } from './container-walks'
import { CHyperlinkContainer, getTooltipText } from './hyperlink-container'
import { CInlineContainer } from './inline-container'
import { TextFormCharCounter } from './text-form-counter'
import { registerContentControls, wrapInContentControl } from './wrap-in-control'

// A selection becomes the link, and an existing link is divided where the two overlap: in
// `a{b[c]|d}e`, b and d keep links of their own on either side of the new one. Without a
// selection, the given text is inserted, or else the address or anchor. The paragraph mark stays
// outside the link, and an empty address changes nothing.
test.each([
  // selection             given                                  after
  ['a[bc]|d', { address: 'x' }, 'a{bc}|d'],
  ['a|[bc]d', { address: 'x' }, 'a{bc}|d'],
  ['a[b/c{d}e]|f', { address: 'x' }, 'a{b/cde}|f'],
  ['a{b[c}d]|e', { address: 'x' }, 'a{b}{cd}|e'],
  ['a[b{c]|d}e', { address: 'x' }, 'a{bc}|{d}e'],
  ['a{b[c]|d}e', { address: 'x' }, 'a{b}{c}|{d}e'],
  ['a[b¶]|', { address: 'x' }, 'a{b}|'],
  ['a|b', { address: 'x' }, 'a{x}|b'],
  ['a|b', { anchor: 'x' }, 'a{x}|b'],
  ['a|b', { address: 'x', text: 'y z' }, 'a{y z}|b'],
  ['a[b]|c', { address: 'x', text: 'y' }, 'a{y}|c'],
  ['a{bc|}d', { address: 'x', text: 'y' }, 'a{bc}{y}|d'],
  ['a{b|c}d', { address: 'x', text: 'y' }, 'a{b}{y}|{c}d'],
  ['a|b', { address: '' }, 'a|b'],
])('adds a hyperlink to %j with %j', (before, newLink, after) => {
  const parent = new TestContainer()
  const paragraph = textParagraph(before, { parent })
  const link = addHyperlink(paragraph, newLink)
  // Slashes are removed on both sides, so the result may divide the text into runs differently.
  expect(describe(paragraph).replaceAll('/', '')).toBe(after.replaceAll('/', ''))
  const style = parent.surroundings.styles.props.Hyperlink
  if (link) expect([...runsOf(link)].map(run => run.pr.RStyle)).toEqual([...runsOf(link)].map(() => style))
})

test('coloured text that becomes a hyperlink looks like one, but keeps its size', () => {
  const paragraph = textParagraph('a[bc]|d', { parent: new TestContainer() })
  for (const run of runsOf(paragraph)) {
    // Colour and underline set directly on a run must be gone afterwards, while the size has to
    // survive.
    run.pr = new CRunProps({ FontSize: 18, Underline: false, Color: new CDocColor({ r: 0, g: 0, b: 0 }) }).share()
  }
  const [run] = runsOf(addHyperlink(paragraph, { address: 'x' })!)
  const { Color, Underline, FontSize } = run!.pr
  expect([Color, Underline, FontSize]).toEqual([undefined, undefined, 18])
})

/** Returns the hyperlink of a paragraph that is written like `a{b/c}d`. */
function linkOf(notation: string): CHyperlinkContainer {
  const link = textParagraph(notation).content.find(item => item instanceof CHyperlinkContainer)
  if (!link) throw new Error('The notation has braces')
  return link
}

const textsOf = (link: CInlineContainer): readonly string[] =>
  link.content.map(item => {
    // The prefix shows which items are containers; without it, a nested container would look like
    // a run with the same text.
    const request: TextRequest = { text: item instanceof CInlineContainer ? 'container:' : '' }
    item.collectText(request)
    return request.text ?? ''
  })

// In the third row the runs are bc, d and efg. The last one is split first into e and fg, d is
// formatted whole, and bc becomes b and c. In the first row nothing is selected, so an empty run
// appears at the cursor for the text typed next.
test.each([
  // Columns: text, new properties, texts of the runs afterwards.
  ['a{b|c}d', { Bold: true }, ['b', '', 'c']],
  ['a{b[c]|d}e', { Bold: true }, ['b', 'c', 'd']],
  ['a{b[c/d/e]f|g}h', { Bold: true }, ['b', 'c', 'd', 'e', 'fg']],
  ['a{[b]|}c', { Bold: true }, ['b']],
])('formatting the selection in %s splits its runs and keeps the selection', (notation, request, texts) => {
  const link = linkOf(notation)
  link.applyRunProps(request)
  expect(textsOf(link)).toEqual(texts)
  const { isUsed, start, end } = link.selection
  const selected = link.content.map(item => !item.isSelectionEmpty())
  // The selection has to begin and end at items that contain selected text. In the third row these
  // are c and e, so 1 and 3, not 0 and 4.
  if (isUsed) expect([start, end]).toEqual([selected.indexOf(true), selected.lastIndexOf(true)])
})

test('returns the properties that all selected text has in common', () => {
  const link = linkOf('a{[b/c/d]|}e')
  const [, second] = runsOf(link)
  for (const run of runsOf(link)) run.pr = new CRunProps({ Bold: true }).share()
  // Only the middle run is italic, so Italic has to drop out of the common properties while Bold
  // remains.
  if (second) second.pr = new CRunProps({ Bold: true, Italic: true }).share()
  const props = getSelectedRunProps(link)
  expect([props?.Bold, props?.Italic]).toEqual([true, undefined])
})

// The cursor stands before d, after two characters, so it is at 2 in the merged text bcd. The
// other modes empty the run, and only `clear` also loses the bold of the first run.
test.each([
  ['keepText', 'bcd', 2, true],
  ['keepFormatting', '', 0, true],
  ['clear', '', 0, undefined],
] as const)('merges several runs into one: %s', (mode, text, cursor, isBold) => {
  const link = linkOf('a{bc/|d}e')
  const [first] = runsOf(link)
  if (first) first.pr = new CRunProps({ Bold: true }).share()
  const run = mergeIntoOneRun(link, mode)
  expect([link.content, textsOf(link), run.cursor, run.pr.Bold]).toEqual([[run], [text], cursor, isBold])
})

test('checks the items next to another one, nearest first, also outside the container', () => {
  const link = linkOf('a{b/c}d')
  const seen: string[][] = []
  const createChecker = () => {
    const items: string[] = []
    // Each level gets a new checker, so one walk leaves several lists: to the left, an empty one
    // inside the link and then one with a.
    seen.push(items)
    return {
      add(item: ParagraphItem) {
        const request: TextRequest = { text: '' }
        item.collectText(request)
        items.push(request.text ?? '')
      },
      get isFinished() {
        // Ends the walk at d, although the paragraph has another item after it.
        return items.includes('d')
      },
      isAllowed: true,
    }
  }
  expect([checkAround(link, 0, createChecker, -1), checkAround(link, 0, createChecker, 1)]).toEqual([true, true])
  expect(seen).toEqual([[], ['a'], ['c'], ['d']])
})

test('visits the runs after a position in both directions', () => {
  const link = linkOf('a{b/c}d')
  const paragraph = link.paragraph ?? link
  const visited = [true, false].map(isForward => {
    const texts: string[] = []
    const start = new CParagraphContentPos(1, 1)
    const current = new CParagraphContentPos()
    // `push` returns the new length, so the visit stops at the third run. The start is the lower
    // limit in both directions, which is why b is never visited.
    visitRuns(paragraph, run => texts.push(`${run.elements.length}@${current.get(0)}`) > 2, {
      start,
      isForward,
      current,
    })
    return texts
  })
  expect(visited).toEqual([
    ['1@1', '1@2', '1@3'],
    ['1@3', '1@2', '1@1'],
  ])
})

test('wraps the selected text in a content control, once these are registered', () => {
  const notation = 'a{b[c/d]e|f}g'
  // Has to come before the registration, which stays in effect afterwards.
  expect(wrapInContentControl(linkOf(notation))).toBeUndefined()
  registerContentControls(() => Object.assign(new CHyperlinkContainer(), { fillWithPlaceholder() {} }))
  const link = linkOf(notation)
  const control = wrapInContentControl(link)
  expect([textsOf(link), control && textsOf(control)]).toEqual([
    ['b', 'container:cd', 'ef'],
    ['c', 'd'],
  ])
  expect([link.selection, control?.isSelectedAll()]).toEqual([{ isUsed: true, start: 1, end: 1 }, true])
})

test('containers that are nested too deeply are replaced with their text', () => {
  let link = new CHyperlinkContainer().fill([createTextRun('a')])
  // From a height of 64 on, each new container takes the content of the previous one instead: 1 +
  // 64 exceeds the limit, but 1 + 63 fits. The depth therefore stays at 64, and the innermost text
  // is kept.
  for (let depth = 1; depth < 100; depth++) link = new CHyperlinkContainer().fill([link])
  let depth = 0
  for (let next: ParagraphItem | undefined = link; next instanceof CInlineContainer; [next] = next.content) depth++
  const request: TextRequest = { text: '' }
  link.collectText(request)
  expect([depth, request.text]).toEqual([64, 'a'])
})

test.each([
  [{ tooltip: 'tip', address: 'x' }, 'tip', 'tip'],
  [{ address: 'x', anchor: 'y' }, 'x#y', 'x#y'],
  [{ anchor: 'y' }, 'Current Document', 'Current Document'],
  [{}, '', ''],
  [{ address: 'ppaction://hlinkshowjump?jump=nextslide' }, undefined, 'Next Slide'],
  [{ address: 'ppaction://hlinkfile?file=a.pptx' }, undefined, 'a.pptx'],
  [{ address: 'ppaction://hlinksldjumpslide4' }, undefined, 'Slide 5'],
])('returns the tooltip of a hyperlink with %j', (properties, inDocument, inSlide) => {
  const tips = [true, false].map(isInDocument => {
    const link = new CHyperlinkContainer(properties)
    link.setParagraph(textParagraph('', { isInDocument }))
    return getTooltipText(link)
  })
  // An undefined expectation stands for the plain address, because slide actions are only
  // described outside documents. Slide indexes count from 0, so 4 is shown as Slide 5.
  expect(tips).toEqual([inDocument ?? properties.address, inSlide])
})

test('forms count the characters that a user sees instead of code points', () => {
  // Six code points form four visible characters: the accent belongs to the e and the skin tone to
  // the thumb. Cutting to two characters therefore keeps three code points.
  const codes = Array.from('ae\u0301👍🏽b', sign => sign.codePointAt(0) ?? 0)
  expect([TextFormCharCounter.count(codes), TextFormCharCounter.cut(codes, 2)]).toEqual([4, codes.slice(0, 3)])
  expect(TextFormCharCounter.cut(codes, 9)).toEqual(codes)
})
