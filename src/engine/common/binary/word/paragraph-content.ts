/*
 * Writes and reads the items of a paragraph: runs, hyperlinks, simple fields, content controls,
 * equations and marks. Both directions recurse through containers, with `writeItems` and
 * `readItems` as the entry points at each level. A tracked change is a record around items in the
 * file but a property of runs and equation objects in the document, so writing groups runs by
 * change and reading spreads the change over the parts. Records that can't be read become kept
 * elements in runs of their own, which writing puts back beside the runs.
 */
import { string } from '../../base/records/records'
import { ReadResult } from '../../base/records/type-length-records'
import { CInlineContentControl } from '../../../word/controls/inline-control'
import type { CMathObject } from '../../../word/math/objects/math-object'
import { CHyperlinkContainer } from '../../../word/text/containers/hyperlink-container'
import { CSimpleField, getSimpleFieldInstruction } from '../../../word/text/containers/simple-field'
import { createTextRun } from '../../../word/text/fields/field-result'
import { createPageResult, isShownByPage } from '../../../word/text/fields/page-results'
import { type ParagraphItem, RunElementKind } from '../../../word/text/item-contract'
import { isTextRun } from '../../../word/text/cursor/content-pos'
import { isSelfLaid } from '../../../word/text/layout/self-laid-item'
import { isItemParent, isPlainRun } from '../../../word/text/paragraph/paragraph-content'
import type { CReviewInfo } from '../../../word/text/props/review-info'
import type { CRunElement } from '../../../word/text/run/run-element'
import { CTextRun } from '../../../word/text/run/text-run'
import { mathParaWriter, readMathPara } from '../math/equation-forms'
import { readControlSettings, writeControlSettings } from './control-records'
import { KeptElement, KeptRecords } from './kept-records'
import type { DocyReadState } from './read-state'
import { ContentRecord, HyperlinkRecord, ReviewRecord, RunRecord, SdtRecord, SimpleFieldRecord } from './record-numbers'
import { changeKey, insideChange, readReviewInfo, withRecord, writeReviewed } from './review-info'
import { readElements, writeElements } from './run-content'
import type { DocySaveContext } from './save-context'
import { isMark, readMarks, writeMark } from './text-marks'

// Writing

/**
 * Whether the item is a run without content. Such runs are neither written nor read: where one is needed, it is created
 * with the formatting of the text beside it, and those of other programs often have another one.
 */
export const isEmptyRun = (item: ParagraphItem): boolean => isTextRun(item) && item.elements.length === 0

/** Writes the items of a paragraph. Neighbouring runs with the same tracked change share the record of that change. */
export function writeItems(context: DocySaveContext, allItems: readonly ParagraphItem[]): void {
  // Empty runs are removed before the grouping, so one that lies between two runs with the same
  // change doesn't split their record.
  const items = allItems.filter(item => !isEmptyRun(item))
  for (let i = 0; i < items.length;) {
    const item = items[i]!
    if (!isTextRun(item)) {
      writeItem(context, item)
      i++
      continue
    }
    const runs = [item]
    const { reviewInfo: info } = item
    const key = changeKey(info)
    // Moves `i` past the whole group, so the outer loop continues with the first item that doesn't
    // belong to it. For two inserted runs followed by a plain one, the group is the first two and
    // the plain run starts the next.
    for (i++; i < items.length; i++) {
      const next = items[i]!
      // Runs that share one change object are recognised without computing a key. Other changes
      // are compared by key, so equal changes in separate objects are grouped too.
      if (!isTextRun(next) || (next.reviewInfo !== info && changeKey(next.reviewInfo) !== key)) break
      runs.push(next)
    }
    writeReviewed(context.writer, info, ContentRecord, () => {
      for (const run of runs) writeRun(context, run)
    })
  }
}

const pageFields: ReadonlyMap<number, string> = new Map([
  [RunElementKind.PageNumber, 'PAGE \\* MERGEFORMAT'],
  [RunElementKind.PageCount, 'NUMPAGES \\* MERGEFORMAT'],
])

/** Whether files have the element beside runs, although it belongs to a run here. */
function standsAlone(element: CRunElement): boolean {
  // A kept element that was among the elements of a run stays in it. Only one that was found
  // beside the runs leaves it again.
  return pageFields.has(element.kind) || (element instanceof KeptElement && !element.isInRun)
}

/** Writes a run. What files have beside runs becomes a record of its own, between the parts of the run. */
function writeRun(context: DocySaveContext, run: CTextRun): void {
  const { elements } = run
  // `start` is the first element that isn't written yet. For text, text, page number, text, the
  // loop writes part 0 to 2 and the field when `i` is 2, and sets `start` to 3. The part 3 to 4
  // follows after the loop.
  let start = 0
  for (let i = 0; i < elements.length; i++) {
    const element = elements[i]!
    if (element.kind === RunElementKind.Text || !standsAlone(element)) continue
    // Without this check a page number at the start of a run, or directly after another one, would
    // leave an empty run in the file.
    if (i > start) writeRunPart(context, run, start, i)
    start = i + 1
    if (element instanceof KeptElement) {
      context.writer.writeItem(element.type, () => context.stream.writeBytes(element.body))
    } else writePageField(context, run, element)
  }
  if (start < elements.length) writeRunPart(context, run, start, elements.length)
}

function writeRunPart(context: DocySaveContext, { pr, elements }: CTextRun, start: number, end: number): void {
  const { writer } = context
  writer.writeItem(ContentRecord.Run, () => {
    // Every part repeats the properties of the whole run, so the text after a field keeps its
    // formatting.
    context.writeRunProps(RunRecord.Props, pr)
    writer.writeItem(RunRecord.Content, () => writeElements(context, elements, start, end))
  })
}

/** Writes a page number or page count as a field, because other programs know it in no other form. */
function writePageField(context: DocySaveContext, run: CTextRun, element: CRunElement): void {
  const { writer } = context
  writer.writeItem(ContentRecord.FldSimple, () => {
    writer.writeValue(SimpleFieldRecord.Instr, string, pageFields.get(element.kind))
    writer.writeItem(SimpleFieldRecord.Content, () => {
      // The field also holds its current text, in the formatting of the run, for readers that show
      // the stored result.
      const result = createTextRun(shownText(run, element), run.pr)
      writeRunPart(context, result, 0, result.elements.length)
    })
  })
}

function shownText(run: CTextRun, element: CRunElement): string {
  // A run that is in no paragraph, or in one that has no placement yet, counts as being on page 0.
  const { placement, parent } = run.paragraph ?? {}
  // A header is on many pages. The file must not depend on which of them was laid out last.
  const page = parent?.getHeaderFooterKind() ? 0 : (placement?.page ?? 0)
  return element.getShownText?.({ run, page }) ?? ''
}

/**
 * Replaces a page number or page count inside a field with its text, because it needs no field of its own there.
 * Returns other items unchanged.
 */
function asResult(item: ParagraphItem): ParagraphItem {
  // Only a run whose single element is a page number or page count is replaced. A run with more
  // elements goes through unchanged.
  const [element, ...others] = isTextRun(item) ? item.elements : []
  if (!isTextRun(item) || !element || others.length > 0 || !pageFields.has(element.kind)) return item
  const run = createTextRun(shownText(item, element), item.pr)
  // The new run replaces the old one in the grouping of `writeItems`, so it needs the same change
  // to stay within the same record.
  run.reviewInfo = item.reviewInfo
  return run
}

/** Unknown records of hyperlinks. */
const keptOfLinks = new KeptRecords()

function writeItem(context: DocySaveContext, item: ParagraphItem): void {
  const { writer } = context
  if (item instanceof CHyperlinkContainer) {
    writer.writeItem(ContentRecord.Hyperlink, () => {
      writer.writeValue(HyperlinkRecord.Address, string, item.address)
      writer.writeValue(HyperlinkRecord.Anchor, string, item.anchor)
      writer.writeValue(HyperlinkRecord.Tooltip, string, item.tooltip)
      // The records were stored under this link object when it was read. A new link has none, and
      // nothing is written here.
      keptOfLinks.write(item, writer)
      writer.writeItem(HyperlinkRecord.Content, () => writeItems(context, item.content))
    })
  } else if (item instanceof CSimpleField) {
    writer.writeItem(ContentRecord.FldSimple, () => {
      writer.writeValue(SimpleFieldRecord.Instr, string, getSimpleFieldInstruction(item))
      writer.writeItem(SimpleFieldRecord.Content, () => writeItems(context, item.content.map(asResult)))
    })
  } else if (item instanceof CInlineContentControl) {
    writer.writeItem(ContentRecord.InlineSdt, () => {
      writer.writeItem(SdtRecord.Props, () => writeControlSettings(context, item.settings))
      writer.writeItem(SdtRecord.Content, () => writeItems(context, item.content))
    })
  } else if (isSelfLaid(item)) {
    // Without a writer for the equation its released content is written in its place, as ordinary
    // items of the paragraph. If it releases nothing, nothing is written.
    const write = mathParaWriter(context, item)
    if (write) writer.writeItem(ContentRecord.MathPara, write)
    else writeItems(context, item.releaseContent?.() ?? [])
  } else writeMark(context, item)
}

// Reading

/** Reads the items of a paragraph, or of a container in one. They are not in any text yet. */
export function readItems(state: DocyReadState, length: number): readonly ParagraphItem[] {
  const items: ParagraphItem[] = []
  state.reader.readRecords(length, (type, bodyLength) => {
    const item = readItem(state, type, bodyLength)
    // `readItem` returns one item, a list or nothing. Only a single item has `itemKind`, which
    // tells it from a list.
    if (item && 'itemKind' in item) items.push(item)
    else if (item) items.push(...item)
    return ReadResult.ReadOk
  })
  // Filtering comes last because a run can turn out to be empty only after its records are read,
  // for instance when it has properties but no content.
  return items.filter(item => !isEmptyRun(item))
}

function readItem(
  state: DocyReadState,
  type: number,
  length: number,
): ParagraphItem | readonly ParagraphItem[] | undefined {
  const { stream } = state
  switch (type) {
    case ContentRecord.Run:
      return readRun(state, length)
    case ContentRecord.Ins:
    case ContentRecord.Del:
    case ContentRecord.MoveFrom:
    case ContentRecord.MoveTo:
      return readReviewed(state, type, length)
    case ContentRecord.FldSimple:
      return readSimpleField(state, length)
    case ContentRecord.Hyperlink:
      return readHyperlink(state, length)
    case ContentRecord.InlineSdt:
      return readControl(state, length)
    case ContentRecord.MathPara:
      // `readBytes` starts at the current position. This relies on `readEquations` leaving the
      // stream at the start of the body when it returns undefined, otherwise the wrong bytes would
      // be kept.
      return readEquations(state, length) ?? keptRun(new KeptElement(false, type, stream.readBytes(length)))
    default:
      if (isMark(type)) return readMarks(state, type, length)
      // `false` marks the record as one from beside the runs, so `standsAlone` lets it out of its
      // run when it is written.
      return keptRun(new KeptElement(false, type, stream.readBytes(length)))
  }
}

function readEquations(state: DocyReadState, length: number): readonly ParagraphItem[] | undefined {
  const { stream, isComparison, runFormats } = state
  return readMathPara(
    {
      stream,
      isComparison,
      readRunProps: bodyLength => runFormats.read(stream, bodyLength),
      // Text inside an equation has the same records as a run of the paragraph, so the same
      // function reads it.
      readText: bodyLength => readRun(state, bodyLength),
    },
    length,
  )
}

/**
 * A paragraph holds elements only within runs, so the kept one gets a run for itself. Its default
 * formatting isn't written, since `writeRun` writes no part for it.
 */
function keptRun(element: KeptElement): CTextRun {
  const run = new CTextRun()
  run.fill([element])
  return run
}

function readRun(state: DocyReadState, length: number): CTextRun {
  const run = new CTextRun()
  state.reader.readRecords(length, (type, bodyLength) => {
    if (type === RunRecord.Props) run.pr = state.runFormats.read(state.stream, bodyLength)
    else if (type === RunRecord.Content) run.fill(readElements(state, bodyLength))
    return ReadResult.ReadOk
  })
  return run
}

/** Reads how the mark of a paragraph was added or removed. */
export function readMarkReview(state: DocyReadState, length: number): Readonly<CReviewInfo> | undefined {
  // Stays undefined if there are no change records. Nested records are read by recursion: for an
  // insertion inside a deletion, the inner call returns the insertion, and the deletion is then
  // combined with it as the outer change.
  let info: Readonly<CReviewInfo> | undefined
  state.reader.readRecords(length, (type, bodyLength) => {
    const ownInfo = withRecord(
      readReviewInfo(state.stream, bodyLength, (inner, innerLength) => {
        if (inner === ReviewRecord.Content) info = readMarkReview(state, innerLength)
        return ReadResult.ReadOk
      }),
      type,
      ContentRecord,
    ).share()
    info = insideChange(info, ownInfo)
    return ReadResult.ReadOk
  })
  return info
}

/**
 * Reads items inside a tracked change. The change is stored with each run and equation object, even in nested
 * containers.
 */
function readReviewed(state: DocyReadState, type: number, length: number): ParagraphItem[] {
  const items: ParagraphItem[] = []
  // The items are collected while the record is read, but the change is known in full only after
  // its end. It is therefore applied in a second pass below.
  const info = withRecord(
    readReviewInfo(state.stream, length, (inner, bodyLength) => {
      if (inner !== ReviewRecord.Content) return ReadResult.ReadUnknown
      items.push(...readItems(state, bodyLength))
      return ReadResult.ReadOk
    }),
    type,
    ContentRecord,
  ).share()
  // Parts that had the same inner change get the same combined object, so it is built once for
  // each inner change and `writeItems` can later group the runs by identity. Parts without a
  // change of their own share the entry for undefined.
  const combined = new Map<Readonly<CReviewInfo> | undefined, Readonly<CReviewInfo>>()
  for (const part of changedParts(items)) {
    const { reviewInfo: inner } = part
    // Inner records have been read by now, so a part can already have a change from one of them.
    // That change is combined with this outer one, not replaced by it.
    const both = combined.get(inner) ?? insideChange(inner, info)
    combined.set(inner, both)
    part.reviewInfo = both
  }
  return items
}

function* changedParts(items: readonly ParagraphItem[]): Generator<CTextRun | CMathObject> {
  for (const item of items) {
    if (isTextRun(item)) yield item
    if (isMathObject(item)) yield item
    // Containers have no change of their own here. Going into them gives the change to a run in a
    // hyperlink inside an insertion as well.
    if (isItemParent(item)) yield* changedParts(item.content)
  }
}

/**
 * Tests the item kind, because the class is imported only as a type and can't be used with
 * `instanceof`.
 */
const isMathObject = (item: ParagraphItem): item is CMathObject => item.itemKind === 'mathObject'

function readSimpleField(state: DocyReadState, length: number): CSimpleField {
  let instruction = ''
  let items: readonly ParagraphItem[] = []
  state.reader.readRecords(length, (type, bodyLength) => {
    if (type === SimpleFieldRecord.Instr) instruction = state.stream.readStringBytes(bodyLength)
    else if (type === SimpleFieldRecord.Content) items = readItems(state, bodyLength)
    return ReadResult.ReadOk
  })
  const field = new CSimpleField(instruction)
  // The first item provides the formatting and the tracked change of a page result.
  const [first] = items
  // The file only has the number of a single page.
  if (!first || !isTextRun(first) || !isShownByPage(field) || !items.every(isPlainRun)) return field.fill(items)
  // Replaces the stored text with one result that is computed for the page where it is shown.
  // Stored runs '1' and '2' become a single run with the formatting of the first. Fields that
  // don't depend on the page, and those with anything but plain runs, have returned with their
  // stored items above.
  const result = createPageResult(field.kind, first.pr)
  result.reviewInfo = first.reviewInfo
  return field.fill([result])
}

function readHyperlink(state: DocyReadState, length: number): CHyperlinkContainer {
  const { stream } = state
  const link = new CHyperlinkContainer()
  state.reader.readRecords(length, (type, bodyLength) => {
    if (type === HyperlinkRecord.Address) link.address = stream.readStringBytes(bodyLength)
    else if (type === HyperlinkRecord.Anchor) link.anchor = stream.readStringBytes(bodyLength)
    else if (type === HyperlinkRecord.Tooltip) link.tooltip = stream.readStringBytes(bodyLength)
    else if (type === HyperlinkRecord.Content) link.fill(readItems(state, bodyLength))
    else return keptOfLinks.keep(link, stream, type, bodyLength)
    return ReadResult.ReadOk
  })
  return link
}

function readControl(state: DocyReadState, length: number): CInlineContentControl {
  const control = new CInlineContentControl()
  state.reader.readRecords(length, (type, bodyLength) => {
    // Settings and content are independent records. A control without one of them keeps what its
    // constructor gave it.
    if (type === SdtRecord.Props) control.settings = readControlSettings(state, bodyLength)
    else if (type === SdtRecord.Content) control.fill(readItems(state, bodyLength))
    return ReadResult.ReadOk
  })
  return control
}
