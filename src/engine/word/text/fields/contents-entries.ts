import { translate } from '../../../common/base/translate'
import { Suff } from '../numbering/list-level'
import { CHyperlinkContainer } from '../containers/hyperlink-container'
import { CSimpleField } from '../containers/simple-field'
import { insertAtPlace, ownTextAround, detachItems } from '../containers/item-rows'
import { RunElementKind, type ParagraphItem } from '../item-contract'
import { CParagraphBookmark } from '../marks/bookmark-mark'
import { compiledProps, surroundingsOf } from '../paragraph/compiled-props'
import { correctContent } from '../paragraph/content-correction'
import { findSeqField, findSeqFieldEnd } from '../paragraph/caption-fields'
import { isContinuation, joinedParagraphs } from '../paragraph/joined-paragraphs'
import { collectOutlineParagraphs, type OutlineParagraph } from '../paragraph/outline-paragraphs'
import type { CParagraph } from '../paragraph/paragraph'
import { insertContentItem, runsOf } from '../paragraph/paragraph-content'
import { getMarkerText, textOfItem } from '../paragraph/paragraph-text'
import { elementBehind, placeAt, type TextPlace } from '../cursor/text-walk'
import { drawnParagraphs } from '../run/drawn-texts'
import { isMarkedRemoved } from '../run/run-review'
import { CParagraphProps } from '../props/paragraph-props'
import { CTabStop, TabKind, TabLeader } from '../props/tab-stops'
import { compileStyleProps } from '../styles/compile-style-props'
import type { CStyleCollection } from '../styles/style-collection'
import { StyleType } from '../styles/style-props'
import { createFieldRuns } from './field-char'
import type { FieldDocument } from './field-document'
import { lastRunOf, type TextField } from './field-manager'
import { createTextRun, textOfResult, type FieldResult, type ResultParagraph } from './field-result'
import { FieldKind } from './instruction-rows'
import { pageNumberOf } from './reference-results'
import { parseTocInstruction, type CTocFieldSettings } from './toc-instruction'

/**
 * Returns the entries of a table of contents or of figures, one paragraph for each. Their page numbers are separate
 * fields. Headings that the entries refer to get a bookmark if they have none. If nothing is found, returns a message.
 * If the table shows entries nevertheless, returns undefined, so that they are kept: they can come from a program that
 * found more.
 */
export function buildContentsEntries(field: TextField, document: FieldDocument): FieldResult | undefined {
  const settings = parseTocInstruction(field.instruction, document.listSeparator ?? ',')
  const entries = collectEntries(settings, document)
  if (entries.length === 0) return showsText(field) ? undefined : translate('No table of contents entries found.')
  const end = new CTabStop({
    Pos: getTextWidth(field.paragraph),
    Value: TabKind.Right,
    Leader: getContentsLeader(field.paragraph) ?? TabLeader.Dot,
  })
  const longest: number[] = []
  for (const { level, marker } of entries) longest[level] = Math.max(longest[level] ?? 0, marker.length)
  const linked = entries.filter(({ level }) => settings.hasHyperlinks || showsPage(settings, level))
  const anchors = headingBookmarks(new Set(linked.map(({ paragraph }) => paragraph)), document)
  // All page numbers are on the same side, even if some headings run in the other direction.
  const turned = entries.filter(({ paragraph }) => compiledProps(paragraph).ParaPr.Bidi)
  const isRightToLeft = turned.length > entries.length / 2
  return entries.map(entry =>
    buildEntry(entry, settings, document, { anchors, width: markerWidth(entry.level, longest), end, isRightToLeft }),
  )
}

/** Whether the first paragraph of the field's result contains any text. */
function showsText(field: TextField): boolean {
  if (field instanceof CSimpleField) return textOfResult([{ items: field.content }]).trim() !== ''
  const { separator } = field
  const { run } = separator ?? {}
  if (!separator || !run?.paragraph) return false
  return entryText(run.paragraph, { run, position: run.elements.indexOf(separator) }) !== ''
}

function showsPage({ omitsPageNumbers, omitStart, omitEnd }: CTocFieldSettings, level: number): boolean {
  return !omitsPageNumbers || (omitStart >= 0 && (level + 1 < omitStart || omitEnd < level + 1))
}

/**
 * Returns the leader before the page numbers of a table of contents. It is read from the table's first paragraph,
 * because the field has no switch for it.
 */
export function getContentsLeader(first: CParagraph | undefined): TabLeader | undefined {
  const stop = first && compiledProps(first).ParaPr.Tabs?.findLast(({ Value }) => Value === TabKind.Right)
  return stop && (stop.Leader ?? TabLeader.None)
}

interface ContentsEntry extends OutlineParagraph {
  /** List marker of the heading, or "" if it has none. */
  readonly marker: string
  readonly text: string
}

function collectEntries(settings: CTocFieldSettings, document: FieldDocument): readonly ContentsEntry[] {
  const { outlineStart, outlineEnd, styles, captionLabel, captionTextLabel } = settings
  const contentsParagraphs = paragraphsOfContents(document)
  const found: OutlineParagraph[] = []
  const options = { levels: outlineStart < 0 ? undefined : ([outlineStart, outlineEnd] as const), styles }
  const collect = (paragraph: CParagraph): void => {
    if (contentsParagraphs.has(paragraph)) return
    if (isCaption(paragraph, captionLabel ?? captionTextLabel)) found.push({ paragraph, level: 0 })
    else collectOutlineParagraphs(paragraph, found, { ...options, withoutDrawings: true })
    for (const run of runsOf(paragraph)) drawnParagraphs(run).forEach(collect)
  }
  document.paragraphs.forEach(collect)
  const isEntry = ({ paragraph }: OutlineParagraph): boolean => {
    // A tracked deletion can join a heading to a table of contents.
    if ([...joinedParagraphs(paragraph)].some(part => contentsParagraphs.has(part))) return false
    return !isContinuation(paragraph) || isCaption(paragraph, captionLabel ?? captionTextLabel)
  }
  return found.filter(isEntry).map(({ paragraph, level }) => {
    const start = captionTextLabel ? findSeqFieldEnd(paragraph, captionTextLabel) : undefined
    const text = entryText(paragraph, start && placeAt(paragraph, start))
    return { paragraph, level, marker: getMarkerText(paragraph), text }
  })
}

/** Returns the paragraphs of all tables of contents. They never count as headings, whatever their style is. */
export function paragraphsOfContents({ fields, paragraphs }: FieldDocument): ReadonlySet<CParagraph> {
  const contentsParagraphs = new Set<CParagraph>()
  for (const field of fields.fields) {
    const end = lastRunOf(field)?.paragraph
    if (field.instruction.kind !== FieldKind.Toc || !field.paragraph || !end) continue
    const first = fields.indexOf(field.paragraph)
    for (const paragraph of paragraphs.slice(first, fields.indexOf(end) + 1)) contentsParagraphs.add(paragraph)
  }
  return contentsParagraphs
}

/** Whether the paragraph is a caption with this label. An empty label means any label. */
function isCaption(paragraph: CParagraph, label: string | undefined): boolean {
  return label !== undefined && findSeqField(paragraph, label || undefined) !== undefined
}

/** Returns the text of an entry, from `start` on if it is given. Notes and removed text are left out. */
function entryText(paragraph: CParagraph, start: TextPlace | undefined): string {
  const [, ...others] = joinedParagraphs(paragraph)
  return [start ?? startOf(paragraph), ...others.map(startOf)].map(textFrom).join('').trim()
}

function startOf(paragraph: CParagraph): TextPlace | undefined {
  const [run] = runsOf(paragraph)
  return run && { run, position: 0 }
}

/** Returns the text from a place to the end of its paragraph. */
function textFrom(start: TextPlace | undefined): string {
  let text = ''
  let equation: ParagraphItem | undefined
  for (let place = start; place;) {
    const next = elementBehind(place)
    if (next && !isMarkedRemoved(next.run)) {
      const { codePoint, kind } = next.element
      const item = ownTextAround(next.run)
      if (item) {
        if (item !== equation) text += textOfItem(item)
        equation = item
      } else if (codePoint !== undefined) text += String.fromCodePoint(codePoint)
      else if (kind === RunElementKind.Tab || kind === RunElementKind.Break) text += ' '
    }
    place = next && { run: next.run, position: next.position + 1 }
  }
  return text
}

function buildEntry(
  { paragraph: source, level, marker, text }: ContentsEntry,
  settings: CTocFieldSettings,
  document: FieldDocument,
  {
    anchors,
    width,
    end,
    isRightToLeft,
  }: {
    readonly anchors: ReadonlyMap<CParagraph, string>
    readonly width: number
    readonly end: CTabStop
    readonly isRightToLeft: boolean
  },
): ResultParagraph {
  const { styles } = surroundingsOf(source)
  const isFigure = settings.captionLabel !== undefined || settings.captionTextLabel !== undefined
  const style = (isFigure && styles.findIdByName('table of figures')) || styles.findIdByName(`toc ${level + 1}`)
  const isApart = marker !== '' && isTextApart(source)
  const { hasHyperlinks, separator } = settings
  const isOmitted = !showsPage(settings, level)
  const anchor = anchors.get(source)

  const items: ParagraphItem[] = [createTextRun(`${marker}${isApart ? '\t' : ' '}${text}`.trim())]
  if (!isOmitted && anchor !== undefined) {
    const page = pageNumberOf(document.bookmarks.find(anchor), document) ?? '0'
    items.push(createTextRun(separator || '\t'), ...createFieldRuns(` PAGEREF ${anchor} \\h `, { result: page }))
  }
  const behindMarker = new CTabStop({ Pos: indentOf(styles, style) + width })
  const tabs = [...(isApart ? [behindMarker] : []), ...(isOmitted || separator ? [] : [end])]
  return {
    pr: new CParagraphProps({
      PStyle: style,
      Tabs: tabs.length > 0 ? tabs : undefined,
      Bidi: isRightToLeft || undefined,
    }).share(),
    items: hasHyperlinks ? [new CHyperlinkContainer({ anchor }).fill(items)] : items,
  }
}

/** Width reserved for each character of a list marker, in mm. */
const letterWidth = 2.2

/**
 * Returns the width for the numbers of headings at a level, in mm. Numbers have more parts at lower levels. `longest`
 * contains the largest number of characters at each level.
 */
function markerWidth(level: number, longest: readonly number[]): number {
  return Math.max(8 + 4 * level, (longest[level] ?? 0) * letterWidth)
}

/** Whether the heading's number is followed by a tab, as in most lists, and not by a space. */
function isTextApart(heading: CParagraph): boolean {
  const { NumPr: reference } = compiledProps(heading).ParaPr
  const list = surroundingsOf(heading).numbering?.findList(reference)
  return list?.getLevel(reference?.Lvl ?? 0).Suff === Suff.Tab
}

function indentOf(styles: CStyleCollection, style: string | undefined): number {
  return compileStyleProps(styles, style, StyleType.Paragraph).ParaPr.Ind.Left ?? 0
}

/**
 * Returns the names of the "_Toc" bookmarks around headings. A bookmark is created only if the heading has none yet.
 */
function headingBookmarks(
  headings: Iterable<CParagraph>,
  { bookmarks }: FieldDocument,
): ReadonlyMap<CParagraph, string> {
  const isKnown = (item: ParagraphItem): item is CParagraphBookmark =>
    item instanceof CParagraphBookmark && item.isStart && item.name.startsWith('_Toc') && !!bookmarks.find(item.name)
  // All names are chosen before the text changes, because each new mark makes the bookmarks of the whole document be
  // read again.
  const starts = Array.from(headings, heading => {
    const create = (): CParagraphBookmark => {
      const [bookmarkId, name] = [bookmarks.newBookmarkId(), bookmarks.newTocBookmarkName()]
      return new CParagraphBookmark({ bookmarkId, name, isStart: true })
    }
    return [heading, heading.content.find(isKnown) ?? create()] as const
  })
  for (const [heading, start] of starts) placeBookmark(heading, start)
  return new Map(starts.map(([heading, { name }]) => [heading, name]))
}

/**
 * Puts a bookmark around the heading's text. It begins after any breaks, so that it is on the same page as the text.
 */
function placeBookmark(heading: CParagraph, start: CParagraphBookmark): void {
  const { content } = heading
  const behindBreaks = placeBehindBreaks(heading)
  const index = content.indexOf(start)
  if (index >= 0) {
    if (behindBreaks && index < content.indexOf(behindBreaks.run))
      insertAtPlace(behindBreaks, detachItems(heading, index))
    return
  }
  const { bookmarkId, name } = start
  insertContentItem(heading, content.length - 1, new CParagraphBookmark({ bookmarkId, name, isStart: false }))
  if (behindBreaks) insertAtPlace(behindBreaks, [start])
  else insertContentItem(heading, 0, start)
  correctContent(heading)
}

/** Returns the place after the breaks at the start of a paragraph, or undefined if it begins with text. */
function placeBehindBreaks(paragraph: CParagraph): TextPlace | undefined {
  const [first] = runsOf(paragraph)
  let place: TextPlace | undefined
  for (let next = first && elementBehind({ run: first, position: 0 }); next?.element.kind === RunElementKind.Break;) {
    place = { run: next.run, position: next.position + 1 }
    next = elementBehind(place)
  }
  return place
}

/** Returns the width of the text, in mm. If the paragraph isn't laid out yet, it is that of an ordinary page. */
export function getTextWidth(paragraph: CParagraph | undefined): number {
  const part = paragraph?.parts[0]
  return part ? part.xLimit - part.x : 165
}
