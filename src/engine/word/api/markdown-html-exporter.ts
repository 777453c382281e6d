/*
 * Converts document blocks to Markdown or HTML. Each paragraph is first classified as a heading,
 * list item, quote, code or plain text, and both converters then walk the blocks in order and
 * branch on that kind. Both hold back consecutive code paragraphs to write them as one block, and
 * both keep track of the open list levels from one block to the next. Tables pass through a shared
 * step that lays their cells out in columns, and their text goes through the same inline
 * converters as paragraphs.
 */
import { copySelected } from '../blocks/container-copy'
import { isSelectionEmpty, isSelectionUse, paragraphsOf } from '../blocks/container-selection'
import type { Document } from '../document/document'
import { currentText } from '../document/position-types'
import { CellMerge } from '../text/props/cell-props'
import { Table } from '../tables/table'
import { updateStructure } from '../tables/table-structure'
import { withoutRemoved } from '../tables/table-revisions'
import type { BlockElement } from '../text/block-element'
import { isParagraph } from '../text/layout/paragraph-spacing'
import { compiledProps, surroundingsOf } from '../text/paragraph/compiled-props'
import { CParagraph } from '../text/paragraph/paragraph'
import { getMarkerText } from '../text/paragraph/paragraph-text'
import { CTextRun } from '../text/run/text-run'
import type { ApiObject } from './api-object'
import { hasListNumber } from '../document/fields/paragraph-references'
import { codeFence, escapeMarkdown, isMarkerRead, wrapWithMarker } from './markdown-text'
import { stretchesBesideStyle, stretchesIn, stretchesOf, type TextStretch } from './text-stretches'

/** Kind of a paragraph in Markdown and HTML. */
type BlockKind = 'text' | 'heading' | 'item' | 'quote' | 'code'

/**
 * What both converters know about a paragraph, so that the rules for its kind stand in one place.
 * `level` is 0 and `number` is empty for the kinds that don't use them.
 */
interface ShownParagraph {
  readonly kind: BlockKind
  readonly stretches: readonly TextStretch[]
  /** Level of a heading from 1 to 6, or of a list item from 0. */
  readonly level: number
  /** Number of a list item or heading. Empty for a bullet. */
  readonly number: string
}

const deepestHeading = 6
/**
 * Lower case, as the style name is converted before the lookup. The type admits undefined for a
 * paragraph without a named style, which is never in the set.
 */
const quoteStyles: ReadonlySet<string | undefined> = new Set(['quote', 'intense quote'])

/**
 * Tests the kinds in a fixed order, and the first match wins. A numbered heading is therefore a
 * heading that keeps its number, and a list paragraph in a quote style is an item.
 */
function describe(paragraph: CParagraph): ShownParagraph {
  const stretches = stretchesOf(paragraph)
  const { ParaPr } = compiledProps(paragraph)
  const { outlineLevel, NumPr, PStyle } = ParaPr
  const number = hasListNumber(paragraph) ? getMarkerText(paragraph).trim() : ''
  if (outlineLevel !== undefined) {
    // Outline levels begin with 0, so 0 gives heading 1, and 7 gives min(8, 6) = 6.
    const level = Math.min(outlineLevel + 1, deepestHeading)
    return { kind: 'heading', stretches: stretchesBesideStyle(paragraph), level, number }
  }
  if (getMarkerText(paragraph) !== '') return { kind: 'item', stretches, level: NumPr?.Lvl ?? 0, number }
  const style = surroundingsOf(paragraph)
    .styles.get(PStyle ?? paragraph.pr.PStyle)
    ?.props.Name?.toLowerCase()
  if (quoteStyles.has(style)) return { kind: 'quote', stretches: stretchesBesideStyle(paragraph), level: 0, number: '' }
  // `every` is true for an empty list. Without the length test, each empty paragraph would count
  // as code.
  const isCode = stretches.length > 0 && stretches.every(({ look }) => look.isCode)
  return { kind: isCode ? 'code' : 'text', stretches, level: 0, number: '' }
}

const textOf = (stretches: readonly TextStretch[]): string => stretches.map(({ text }) => text).join('')

/** Converts a document, or the selected part of it, to Markdown or HTML. */
export class CMarkdownHtmlExporter {
  /**
   * Read only by `toHtml`. `convertElement` returns its HTML with the tags as they are.
   */
  private readonly keepTags: boolean

  /** Without `keepTags`, the HTML is escaped, so that its tags are shown as text. */
  constructor({ keepTags = false }: { readonly keepTags?: boolean } = {}) {
    this.keepTags = keepTags
  }

  wrapWithMarker(text: string, marker: string, mode?: string): string {
    return wrapWithMarker(text, marker, mode)
  }

  toMarkdown(document: Document): string {
    return markdownOf(targetElements(document))
  }

  toHtml(document: Document): string {
    // The text in `html` is already escaped once. Without `keepTags` it is escaped again together
    // with the tags, so a `<` of the document ends up as `&amp;lt;`.
    const html = htmlOf(targetElements(document))
    return this.keepTags ? html : escapeHtml(html)
  }

  /** Converts a paragraph, a table or a run. */
  convertElement({ element }: ApiObject, form: 'markdown' | 'html'): string {
    // A run has no block kind, so only its inline form is returned, without a block around it.
    if (element instanceof CTextRun) {
      const stretches = stretchesIn([element])
      return form === 'markdown' ? inlineMarkdown(stretches) : inlineHtml(stretches)
    }
    // An element of another type gives no blocks and so an empty string.
    const blocks = element instanceof CParagraph || element instanceof Table ? [element] : []
    return form === 'markdown' ? markdownOf(blocks) : htmlOf(blocks)
  }
}

/**
 * The selection is looked up in the current text. Without one, the result is the content of the
 * document itself, whichever text is current.
 */
function targetElements(document: Document): readonly BlockElement[] {
  const text = currentText(document)
  if (!isSelectionUse(text) || isSelectionEmpty(text)) return document.content
  return copySelected(text).elements.map(({ element }) => element)
}

// Markdown

function markdownOf(elements: readonly BlockElement[]): string {
  // The entries are joined with blank lines at the end, so lines that belong together, such as the
  // items of a list, must share one entry.
  const blocks: string[] = []
  /** Number of characters by which the text of each open list item is indented, by level. */
  let indents: number[] = []
  // Whether the last entry is a list that the next item can extend.
  let isInList = false
  let code: string[] = []
  // Does nothing if no code is held, so it can be called before any other block.
  const endCode = (): void => {
    if (code.length === 0) return
    const fence = codeFence(code.join('\n'), 3)
    blocks.push(`${fence}\n${code.join('\n')}\n${fence}`)
    code = []
  }
  for (const element of elements) {
    const shown = isParagraph(element) ? describe(element) : undefined
    if (shown?.kind === 'code') {
      // Code is taken as plain text, since Markdown would show escapes inside a fence literally.
      code.push(textOf(shown.stretches))
      isInList = false
      continue
    }
    // Must come before this element adds its own block, or the held code would end up behind it.
    endCode()
    if (element instanceof Table) blocks.push(markdownTable(element))
    if (shown?.kind !== 'item') indents = []
    if (!shown || shown.kind !== 'item') isInList = false
    if (!shown) continue
    const line = inlineMarkdown(shown.stretches, shown.kind === 'heading')
    if (shown.kind === 'item') {
      const marker = markerOf(shown.number)
      // Keeps only the parents of this level. After `- ` at level 0 and `10. ` at level 1, the
      // list is [2, 6], so an item at level 2 begins behind 6 spaces.
      indents = indents.slice(0, shown.level)
      const indent = indents.at(-1) ?? 0
      indents.push(indent + marker.length)
      // Further lines of an item are indented to where its text begins, which keeps them inside
      // the item.
      const inner = ' '.repeat(indent + marker.length)
      const item = `${' '.repeat(indent)}${marker}${line.replaceAll('\n', `\n${inner}`)}`
      // A single line break joins the item to the list. As an entry of its own it would be parted
      // from it by a blank line.
      if (isInList) blocks.push(`${blocks.pop()}\n${item}`)
      else blocks.push(item)
      isInList = true
    } else if (line !== '') {
      // Markdown has no numbered headings, so the number becomes part of the heading's text. It
      // stands behind the `#` signs and needs no escape for a line start.
      const number = shown.number === '' ? '' : `${escapeMarkdown(shown.number, false)} `
      if (shown.kind === 'heading') blocks.push(`${'#'.repeat(shown.level)} ${number}${line}`)
      else blocks.push(shown.kind === 'quote' ? `> ${line.replaceAll('\n', '\n> ')}` : line)
    }
  }
  // Code at the very end has no following block that would write it.
  endCode()
  return blocks.join('\n\n')
}

/** Returns the marker of a list item. Markdown has only decimal numbers. */
function markerOf(number: string): string {
  if (number === '') return '- '
  // `3.` and `12)` stay as they are. Otherwise the last group of digits counts: `2.1.4.` gives `4.
  // `, and `b)` has no digits and gives `1. `.
  return /^\d{1,9}[.)]$/.test(number)
    ? `${number} `
    : `${Number.parseInt(number.match(/\d+(?=\D*$)/)?.[0] ?? '1', 10)}. `
}

/**
 * Converts text to Markdown, without the marks that make its paragraph a heading, list item or quote. With `isOneLine`,
 * line breaks are replaced with spaces.
 */
function inlineMarkdown(stretches: readonly TextStretch[], isOneLine = false, lineBreak = '\\\n'): string {
  let written = ''
  // Last character of the text so far, before escaping. It decides whether the next marker is
  // recognised.
  let before = ''
  // Whether the output ends with `*` or `~`. A marker right behind would merge with it, as in
  // `**a***b*`, so the next stretch then gets tags.
  let isMarkedBefore = false
  const isAtLineStart = (): boolean => written === '' || written.endsWith('\n')
  // Drops blank stretches at the end. If all are blank, the index is -1 and nothing is left.
  const shown = stretches.slice(0, stretches.findLastIndex(({ text }) => text.trim() !== '') + 1)
  shown.forEach(({ text: stretchText, look }, index) => {
    let text = isOneLine ? stretchText.replaceAll('\n', ' ') : stretchText
    // Spaces at the start of a line could turn it into an indented code block. Line breaks are
    // kept here and removed only at the very start of the text.
    if (isAtLineStart()) text = text.replace(/^[^\S\n]+/, '')
    if (written === '') text = text.trimStart()
    if (index === shown.length - 1) text = text.trimEnd()
    const core = text.trim()
    // A blank stretch counts entirely as leading room, so nothing in it gets a marker.
    const start = core === '' ? text.length : text.indexOf(core)
    // White space at the edges stays outside of the markers.
    const [room, rest] = [text.slice(0, start), text.slice(start + core.length)]
    written += escapeLines(room, false, lineBreak)
    if (core !== '') {
      // The character after the core: from its own white space, else from the next stretch. Empty
      // at the end of the text, which counts as blank.
      const behind = rest[0] ?? shown[index + 1]?.text[0] ?? ''
      const isRead = (room !== '' || !isMarkedBefore) && isMarkerRead(core, room.at(-1) ?? before, behind)
      // The line start is tested after `room` has been written, so a line break in `room` counts.
      // Code isn't escaped, as backslashes are literal in it.
      const inner = look.isCode ? inlineCode(core) : escapeLines(core, isAtLineStart(), lineBreak)
      const marked = mark(inner, look, isRead)
      written += marked + escapeLines(rest, false, lineBreak)
      isMarkedBefore = rest === '' && /[*~]$/.test(marked)
    }
    before = text.at(-1) ?? before
  })
  return written
}

/**
 * Each line after the first begins a line of its own, so it is trimmed and escaped as one. The
 * break is joined in afterwards, so that it isn't escaped itself.
 */
function escapeLines(text: string, isAtStart: boolean, lineBreak: string): string {
  return text
    .split('\n')
    .map((line, index) => escapeMarkdown(index > 0 ? line.trimStart() : line, index > 0 || isAtStart))
    .join(lineBreak)
}

function inlineCode(text: string): string {
  const fence = codeFence(text, 1)
  // A space keeps a backtick at the edge apart from the fence, and Markdown drops it again. A
  // backtick followed by `a` gets a fence of two backticks and a space on both sides.
  const room = text.startsWith('`') || text.endsWith('`') ? ' ' : ''
  return `${fence}${room}${text.replaceAll('\n', ' ')}${room}${fence}`
}

/** Adds formatting to a text. HTML tags are used where Markdown markers wouldn't be recognised. */
function mark(text: string, { isBold, isItalic, isStruck, script }: TextStretch['look'], isRead: boolean): string {
  // Struck text gets its bold and italics as tags even where a marker would be read. Only `~~`
  // itself can be a marker there.
  const wrap = (inner: string, marker: string, tag: string): string =>
    isRead && !script && (!isStruck || tag === 'del') ? wrapWithMarker(inner, marker) : tagged(inner, tag)
  // Built from the inside out: script, strike, italics, bold. Bold italic `a` becomes `*a*` and
  // then `***a***`.
  let marked = script ? tagged(text, script) : text
  if (isStruck) marked = isBold || isItalic ? tagged(marked, 'del') : wrap(marked, '~~', 'del')
  if (isItalic) marked = wrap(marked, '*', 'em')
  return isBold ? wrap(marked, '**', 'strong') : marked
}

const tagged = (text: string, tag: string): string => `<${tag}>${text}</${tag}>`

function markdownTable(table: Table): string {
  // A Markdown row must stay on one line, so paragraphs and line breaks in a cell are written as
  // br tags.
  const rows = cellsOf(table).map(cells =>
    cells.map(cell => cell.map(line => inlineMarkdown(line, false, '<br>')).join('<br>')),
  )
  const width = Math.max(...rows.map(({ length }) => length))
  // Rows can have fewer cells than the widest one. They are filled up with empty cells.
  const lines = rows.map(cells => `| ${Array.from({ length: width }, (_, i) => cells[i] ?? '').join(' | ')} |`)
  // Markdown needs a header, so the first row takes that place, with the rule below it.
  return [lines[0], `|${' --- |'.repeat(width)}`, ...lines.slice(1)].join('\n')
}

/** Returns the paragraphs of each cell in each row. Cells that continue a merged cell are empty. */
function cellsOf(table: Table): readonly (readonly (readonly (readonly TextStretch[])[])[])[] {
  updateStructure(table)
  return withoutRemoved(table.rows).map(({ cells }) =>
    cells.flatMap(cell => {
      const lines = cell.getVMerge() === CellMerge.Continue ? [] : paragraphsOf(cell.content).map(stretchesOf)
      // A cell that spans 3 columns gives its own entry and 2 empty ones, so the cells behind it
      // stay in their columns.
      return [lines, ...Array.from({ length: cell.span - 1 }, () => [])]
    }),
  )
}

// HTML

export function escapeHtml(text: string): string {
  // `&` has to be first, or the `&` of the other replacements would be escaped as well. Quotation
  // marks are kept, so the result is meant for text between tags, not for attribute values.
  return text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;')
}

function inlineHtml(stretches: readonly TextStretch[]): string {
  return stretches
    .map(({ text, look: { isBold, isItalic, isStruck, isCode, script } }) => {
      // The first tag is the innermost one, so bold code has strong around code.
      const tags = [script, isCode && 'code', isStruck && 'del', isItalic && 'em', isBold && 'strong']
      // Escaping comes before the line breaks are replaced, or the br tags would be escaped too.
      const inner = escapeHtml(text).replaceAll('\n', '<br>')
      return tags.reduce((html, tag) => (tag ? `<${tag}>${html}</${tag}>` : html), inner)
    })
    .join('')
}

function htmlOf(elements: readonly BlockElement[]): string {
  let html = ''
  /** Tags of the open lists, each with an open item. */
  const lists: string[] = []
  // Closes lists from the innermost one, each with its open item, until `count` are left.
  const closeLists = (count: number): void => {
    while (lists.length > count) html += `</li></${lists.pop()}>`
  }
  let code: string[] = []
  const endCode = (): void => {
    if (code.length > 0) html += `<pre>${escapeHtml(code.join('\n'))}</pre>`
    code = []
  }
  for (const element of elements) {
    const shown = isParagraph(element) ? describe(element) : undefined
    if (shown?.kind === 'code') {
      // Writes the end tags now, so that they come before the code, which is written later.
      closeLists(0)
      code.push(textOf(shown.stretches))
      continue
    }
    endCode()
    if (shown?.kind !== 'item') closeLists(0)
    if (element instanceof Table) html += htmlTable(element)
    if (!shown) continue
    const inner = inlineHtml(shown.stretches)
    if (shown.kind === 'item') {
      const list = shown.number === '' ? 'ul' : 'ol'
      // With two lists open, a bullet at level 0 has depth 0. The inner list is closed, then the
      // open item of the outer one, and the new item follows in the same list.
      const depth = Math.min(shown.level, lists.length)
      closeLists(depth + 1)
      // A bullet after a number at the same depth can't continue that list, so it is closed and
      // another one is opened.
      if (lists.length > depth && lists[depth] !== list) closeLists(depth)
      if (lists.length > depth) html += '</li>'
      else {
        html += `<${list}>`
        lists.push(list)
      }
      // The item stays open, because a nested list belongs inside it. The next item at its depth
      // or `closeLists` ends it.
      html += `<li>${inner}`
    } else if (shown.kind === 'heading') {
      html += `<h${shown.level}>${escapeHtml(shown.number && `${shown.number} `)}${inner}</h${shown.level}>`
    } else html += shown.kind === 'quote' ? `<blockquote>${inner}</blockquote>` : `<p>${inner}</p>`
  }
  // Only one of these two calls can still have something to write, since code closes the lists and
  // an item ends the code.
  endCode()
  closeLists(0)
  return html
}

function htmlTable(table: Table): string {
  // Places covered by a merged cell are written as empty cells here too, not as column or row
  // spans.
  const rows = cellsOf(table).map(
    cells => `<tr>${cells.map(cell => `<td>${cell.map(inlineHtml).join('<br>')}</td>`).join('')}</tr>`,
  )
  return `<table>${rows.join('')}</table>`
}
