/*
 * Builds containers from a short notation and writes them back in it, so that a test can state
 * text, cursor and selection in one string. The notation is cut into elements, and tables and
 * controls fill their cells through the same function, so nesting is plain recursion. The way back
 * collects the text of each element with the signs at their places and joins the parts with `¶`.
 * Paragraph marks are written as `⏎` until then, which shows on which side of the mark a selection
 * ends. For state that the notation doesn't show, the records can be written to a string instead.
 */
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { MemoryStream } from '../../common/base/memory-stream'
import { objectRegistry } from '../../common/base/object-registry'
import type { BlockElement } from '../text/block-element'
import { RunElementKind } from '../text/item-contract'
import { isParagraph } from '../text/layout/paragraph-spacing'
import type { CParagraphContentPos } from '../text/cursor/content-pos'
import { selectionEnds } from '../text/cursor/cursor-moves'
import type { CParagraph } from '../text/paragraph/paragraph'
import { runsOf } from '../text/paragraph/paragraph-content'
import { getContentPos } from '../text/cursor/paragraph-selection'
import { textParagraph } from '../text/paragraph/paragraph.test-model'
import { placeAt } from '../text/cursor/text-walk'
import { Table } from '../tables/table'
import '../tables/table-block-element'
import { CBlockContainer, type ContainerOptions } from './block-container'
import { TestHolder } from './block-holder.test-model'
import type { ContainerOwner } from './container-owner'
import { selectedRange, setSelectedRange } from './container-selection'

/**
 * Creates a container from text such as `one|¶two`. `¶` separates elements. `|`, `[` and `]` have the same meaning as
 * in `textParagraph`, and can be in different paragraphs. `<a;b>` is a table with two cells, and `(a)` is a content
 * control. Each of their texts is one paragraph, which can have the cursor. A selection contains tables and controls
 * only as a whole.
 */
export function textContainer(notation: string, owner?: ContainerOwner, options?: ContainerOptions): CBlockContainer {
  return runWithoutHistory(() => {
    const container = new CBlockContainer(owner, options)
    fillContainer(container, notation)
    return container
  })
}

function fillContainer(container: CBlockContainer, notation: string): void {
  // The split comes before tables and controls are recognised, so a `¶` inside `<…>` would cut the
  // table in two. That is why a cell can have only one paragraph.
  const parts = notation.split('¶')
  const start = parts.findIndex(part => part.includes('['))
  let end = parts.findIndex(part => part.includes(']'))
  const isBackwards = /\|\[/.test(notation)
  // Each element keeps its own selection, so one that spans paragraphs is divided among them.
  // `a[b¶c]|d` becomes `a[b¶]` and `[c]|d`: the first part runs past its mark, the last begins at
  // its start.
  if (start >= 0 && end > start) {
    // A selection that ends at the start of a paragraph ends after the mark of the paragraph before.
    if (parts[end]!.startsWith(']')) parts[end] = parts[end--]!.replace(/^\]\|?/, '')
    // `end` can equal `start` by now. `a[b¶]|c` has become `a[b` and `c`, and the first part still
    // needs its `¶]`.
    parts[start] += end > start ? '¶]' : parts[start]!.includes(']') ? '' : '¶]'
    // A part without `]` lies between the ends and is selected with its mark. A table there
    // becomes `[<c;d>¶]`, which `createElement` accepts.
    for (let i = start + 1; i <= end; i++) parts[i] = parts[i]!.includes(']') ? `[${parts[i]}` : `[${parts[i]}¶]`
    // The direction has to be the same in each part: `a|[b¶c]d` gives `a|[b¶]` and `|[c]d`. The
    // old `|` goes first, or the first part would have two.
    if (isBackwards) for (let i = start; i <= end; i++) parts[i] = parts[i]!.replace('|', '').replace('[', '|[')
  }
  const elements = parts.map(part => createElement(container, part))
  container.takeOut(0, container.content.length)
  container.putIn(0, elements)
  // A `|` in a cell counts for the whole table, so `a¶<x|;y>¶b` gives 1. Without a `|`, the -1
  // becomes 0.
  container.cursor.index = Math.max(
    parts.findIndex(part => part.includes('|')),
    0,
  )
  if (start >= 0 && isBackwards) setSelectedRange(container, end, start)
  else if (start >= 0) setSelectedRange(container, start, end)
}

function createElement(container: CBlockContainer, part: string): BlockElement {
  // Matches only signs around the whole element. In `<[x]|;y>` the selection belongs to the cell,
  // and is made when the cell is filled.
  const [, backwards, selected] = /^(\|?)\[([<(].*[>)])¶?\]\|?$/.exec(part) ?? []
  if (selected !== undefined) {
    const element = createElement(container, selected)
    element.selectAll(backwards ? -1 : 1)
    return element
  }
  const [, open, inside] = /^([<(])(.*)[>)]$/.exec(part) ?? []
  if (inside === undefined) return textParagraph(part, { parent: container })
  const texts = inside.split(';')
  if (open === '<') return createTable(container, texts)
  const holder = new TestHolder(texts.length)
  holder.parent = container
  texts.forEach((text, i) => fillContainer(holder.cells[i]!, text))
  // Some cell is current even without a `|`. `describe` shows its cursor only if the control
  // itself is current.
  holder.current = Math.max(
    texts.findIndex(text => text.includes('|')),
    0,
  )
  return holder
}

/** Creates a table with one column. */
function createTable(container: CBlockContainer, texts: readonly string[]): Table {
  const table = new Table(container, { rows: texts.length, columns: 1, grid: [50] })
  texts.forEach((text, row) => {
    const cell = table.rows[row]!.cells[0]!
    fillContainer(cell.content, text)
    if (text.includes('|')) table.currentCell = cell
  })
  return table
}

/** Returns the container in the notation of `textContainer`. Without marks, returns only its text. */
export function describe(container: CBlockContainer, { withMarks = true } = {}): string {
  const { content, cursor, selection } = container
  const [first, last] = selectedRange(container)
  // Within one element both indexes are equal, so the direction comes from the positions in the
  // paragraph, as in `a|[b]`.
  const isBackwards = selection.start > selection.end || isMadeBackwards(content[first])
  const text = content.map((element, index) => {
    const isSelected = withMarks && selection.isUsed && first <= index && index <= last
    // While a selection is used, the cursor index doesn't count.
    const isCurrent = withMarks && (selection.isUsed ? isSelected : cursor.index === index)
    if (!isParagraph(element)) {
      // Signs of a partial selection stand inside the cells. Around a fully selected element they
      // stand outside, and the cells are described without any.
      if (!isSelected || !element.isSelectedAll()) return describeHolder(element, isCurrent)
      const [start, end] = isBackwards ? ['|[', ']'] : ['[', ']|']
      return `${index === first ? start : ''}${describeHolder(element, false)}${index === last ? end : ''}`
    }
    // Paragraphs between the first and the last one get no signs, although they are selected too.
    const [from, to] = selectionEnds(element)
    return describeParagraph(element, [
      [isBackwards ? ']' : ']|', isSelected && index === last ? to : undefined],
      [isBackwards ? '|[' : '[', isSelected && index === first ? from : undefined],
      ['|', isCurrent && !selection.isUsed ? getContentPos(element) : undefined],
    ])
  })
  // A selection that contains a paragraph's mark ends after it.
  return text
    .join('¶')
    .replace(/⏎(\]\|?)¶/, '¶$1')
    .replaceAll('⏎', '')
}

function isMadeBackwards(element: BlockElement | undefined): boolean {
  if (!isParagraph(element)) return false
  return getContentPos(element, 'selectionStart').compare(getContentPos(element, 'selectionEnd')) > 0
}

function describeHolder(element: BlockElement, isCurrent: boolean): string {
  if (element instanceof Table) {
    const hasCursor = (cell: CBlockContainer): boolean =>
      isCurrent && !element.selection.isOfCells && element.currentCell?.content === cell
    return `<${element
      .getContainers()
      .map(cell => describe(cell, { withMarks: hasCursor(cell) }))
      .join(';')}>`
  }
  const holder = element instanceof TestHolder ? element : undefined
  // A `TestHolder` with `rows` can show signs in each cell, otherwise only in the current one.
  // Controls of other classes show none, because `holder` is undefined.
  const texts = element
    .getContainers()
    .map((cell, i) => describe(cell, { withMarks: isCurrent && (holder?.rows !== undefined || holder?.current === i) }))
  return `(${texts.join(';')})`
}

function describeParagraph(
  paragraph: CParagraph,
  marks: readonly (readonly [sign: string, position: CParagraphContentPos | undefined])[],
): string {
  const placedSigns = marks.map(([sign, position]) => ({ sign, place: position && placeAt(paragraph, position) }))
  let text = ''
  for (const run of runsOf(paragraph)) {
    // Goes one past the last element, because a sign can stand at the end of a run. The run is
    // compared too, so a sign between two runs is written once.
    for (let i = 0; i <= run.elements.length; i++) {
      for (const { sign, place } of placedSigns) if (place?.run === run && place.position === i) text += sign
      const element = run.elements[i]
      // With the mark selected, `a[b⏎]|¶c` later becomes `a[b¶]|c`. Without it, `a[b]|⏎¶c` becomes
      // `a[b]|¶c`.
      if (element?.codePoint !== undefined) text += String.fromCodePoint(element.codePoint)
      else if (element?.kind === RunElementKind.ParagraphEnd) text += '⏎'
      else if (element) text += `{${element.kind}}`
    }
  }
  return text
}

/** Returns the records of the container and its content, as they are sent to other users. */
export function bytesOf(container: CBlockContainer): string {
  const stream = new MemoryStream()
  const write = (text: CBlockContainer): void => {
    // Put back after the record is written, so that reading the bytes doesn't change the
    // container.
    const { startPage } = text
    // This value results from the layout.
    text.startPage = 0
    text.writeRecord(stream)
    text.startPage = startPage
    for (const element of text.content) {
      if (isParagraph(element)) {
        element.writeRecord(stream)
        for (const run of runsOf(element)) run.writeRecord(stream)
      }
      if (element instanceof Table) element.writeRecord(stream)
      for (const inner of element.getContainers()) write(inner)
    }
  }
  write(container)
  objectRegistry.drainReferencedObjects()
  return stream.toBase64()
}
