/*
 * Converts pages between the model and the records of a binary stream, with the table `pageForms`
 * giving the record numbers for each kind of page. Writing stores the attributes of a page first,
 * then its child records. Reading goes through the child records once, handles drawings and
 * comments on the spot, and leaves the remaining properties and the animations until afterwards.
 * All properties collect in one copy, which becomes `page.props` at the end. A page that needs
 * code still to be loaded is read again from its start by a function in `state.waiting`, so the
 * list from `readPages` can have gaps until those functions have run.
 */
import { BinaryStreamReader } from '../../base/binary-stream-reader'
import { NeedsCode } from '../../base/needs-code'
import { DrawingBinaryReader, DrawingBinaryWriter } from '../../base/records/attribute-block-records'
import { attributeBlock, attributesAlone, childRecords, UnreadRecords, type Form } from '../../base/records/forms'
import { record, string } from '../../base/records/records'
import { CNvCommonProps } from '../../drawing/format/non-visual-properties'
import { CShapeProps } from '../../drawing/format/shape-properties'
import { CTransform2D } from '../../drawing/format/transform'
import type { GraphicObjectBase } from '../../drawing/objects/graphic-object-base'
import { buildCommentsFromRecords, collectCommentsForWrite } from '../../../slide/model/comments/comment-records'
import { openForText } from '../../../slide/model/new-slide'
import { CHeaderFooter, CSlideBackground, CSlidePageProps, CTextStyles } from '../../../slide/model/page-props'
import type { SlidePage } from '../../../slide/model/slide-page'
import { timingForm } from '../../../slide/model/slide-timing'
import { storedFill } from '../drawing/fill-records'
import { inRecord } from '../drawing/kind-records'
import { storedShapeProps } from '../drawing/shape-properties'
import { storedStyleRef } from '../drawing/style-references'
import { storedListStyle } from '../drawing/text-records'
import { storedColorMapping } from '../drawing/theme-records'
import { storedComments } from './comment-records'
import type { SlideReadState, SlideWriteState } from './file-states'
import { CommonRecord, PageRecord } from './record-numbers'
import './timing-records'
import { storedTransition } from './transition-record'

const background = childRecords(CSlideBackground, { bgPr: [0, storedFill], bgRef: [1, storedStyleRef] })
const headerFooter = attributeBlock(CHeaderFooter, { dt: 0, ftr: 1, hdr: 2, sldNum: 3 })
const textStyles = childRecords(CTextStyles, {
  titleStyle: [0, storedListStyle],
  bodyStyle: [1, storedListStyle],
  otherStyle: [2, storedListStyle],
})
/** File format of a page's own colour mapping. If the record is empty, the mapping of the master applies. */
const mappingOverride = inRecord(0, storedColorMapping)

/**
 * The same record number can mean different things in different kinds: 3 is the animations of a
 * slide but `notesStyle` of a notes master. Without `timing`, such a record is therefore left to
 * `children`.
 */
interface PageForm {
  /** Undefined if the record has no attributes. */
  readonly attributes?: Form<CSlidePageProps>
  /** Form of the records inside the page's record, except for `PageRecord.Common`, comments and animations. */
  readonly children: Form<CSlidePageProps>
  /** Record type of the animations. */
  readonly timing?: number
}

/** File formats of all kinds of pages. */
export const pageForms: { readonly [Kind in SlidePage['drawingParentKind']]: PageForm } = {
  master: {
    attributes: attributesAlone(CSlidePageProps, { preserve: 0 }),
    children: childRecords(CSlidePageProps, {
      clrMap: [1, storedColorMapping],
      transition: [2, storedTransition],
      hf: [5, headerFooter],
      txStyles: [6, textStyles],
    }),
    timing: 3,
  },
  layout: {
    attributes: attributesAlone(CSlidePageProps, {
      matchingName: 0,
      preserve: 1,
      showMasterPhAnim: 2,
      showMasterSp: 3,
      userDrawn: 4,
      type: 5,
    }),
    children: childRecords(CSlidePageProps, {
      clrMap: [1, mappingOverride],
      transition: [2, storedTransition],
      hf: [4, headerFooter],
    }),
    timing: 3,
  },
  slide: {
    attributes: attributesAlone(CSlidePageProps, { show: 0, showMasterPhAnim: 1, showMasterSp: 2 }),
    children: childRecords(CSlidePageProps, { clrMap: [1, mappingOverride], transition: [2, storedTransition] }),
    timing: 3,
  },
  notesMaster: {
    children: childRecords(CSlidePageProps, {
      clrMap: [1, storedColorMapping],
      hf: [2, headerFooter],
      notesStyle: [3, storedListStyle],
    }),
  },
  notes: {
    attributes: attributesAlone(CSlidePageProps, { showMasterPhAnim: 0, showMasterSp: 1 }),
    children: childRecords(CSlidePageProps, { clrMap: [1, mappingOverride] }),
  },
}

/** Writes the body of a page's record. */
export function writePage(state: SlideWriteState, page: SlidePage): void {
  const { stream, drawings } = state
  const { attributes, children, timing } = pageForms[page.drawingParentKind]
  const writer = new DrawingBinaryWriter(stream)
  // Attributes have to come before the child records, because `readPage` reads them before it
  // looks for children.
  attributes?.write(stream, page.props)
  writer.startRecord(PageRecord.Common)
  writeCommon(state, page)
  writer.endRecord()
  children.write(stream, page.props)
  if (timing !== undefined) {
    // Animations store a number in place of each drawing. `readPage` turns it back into a drawing
    // with `findDrawing`.
    writer.writeChild(timing, page.props.timing, value => value.write(stream, drawing => drawings.numberOf(drawing)))
  }
  // `state.authors` is shared by all pages of the file. Its list is stored after the pages, when
  // the authors of all comments are known.
  const comments = collectCommentsForWrite(page.slideComments, state.authors)
  if (comments.length > 0)
    writer.writeChild(PageRecord.CommentsOfSlide, comments, value => storedComments.write(stream, value))
}

/**
 * The name is an attribute of the common record in files but one of the page properties in the
 * model, so it passes through this small record.
 */
class CCommonAttributes extends record({ name: string }) {}
const commonAttributes = attributesAlone(CCommonAttributes, { name: 0 })

/**
 * `Type` is the number of the group's own record. The others are numbers of records inside it.
 */
const group = { Type: 4, NonVisual: 0, ShapeProps: 1, Members: 2 } as const
const groupName = inRecord(0, attributeBlock(CNvCommonProps, { id: 0, name: 1 }))
const noPlace = { offX: 0, offY: 0, extX: 0, extY: 0, chOffX: 0, chOffY: 0, chExtX: 0, chExtY: 0 }
const groupProps = new CShapeProps({ xfrm: new CTransform2D(noPlace) }).share()

/**
 * Writes the name, the background and the drawings of a page. The drawings are in a group without position and size.
 */
function writeCommon({ stream, drawings }: SlideWriteState, { props, drawings: list }: SlidePage): void {
  const writer = new DrawingBinaryWriter(stream)
  commonAttributes.write(stream, new CCommonAttributes({ name: props.name }))
  writer.writeChild(CommonRecord.Background, props.background, value => background.write(stream, value))
  writer.startRecord(CommonRecord.Drawings)
  writer.startRecord(group.Type)
  writer.writeChild(group.NonVisual, new CNvCommonProps({ id: 1, name: '' }), value => groupName.write(stream, value))
  writer.writeChild(group.ShapeProps, groupProps, value => storedShapeProps.write(stream, value))
  // Deleted drawings stay out of the file. If no others are left, the members record is omitted
  // too, and `readCommon` then adds no drawings.
  const shown = list.filter(({ deleted }) => !deleted)
  if (shown.length > 0) writer.writeArray(group.Members, shown, drawing => drawings.writeDrawingObject(stream, drawing))
  // Closes the group, then the drawings record around it.
  writer.endRecord()
  writer.endRecord()
}

/** Reads into a new page, up to the end of the stream. */
export function readPage(state: SlideReadState, page: SlidePage): void {
  const { stream, drawings } = state
  const { attributes, children, timing } = pageForms[page.drawingParentKind]
  // If reading breaks off with an exception, `page.props` still has its old value, because the
  // copy is assigned in the last step.
  const props = page.props.copy()
  attributes?.readFields(stream, props)
  const others = new UnreadRecords(stream)
  // Animations refer to drawings, so they are read after them.
  let timingAt: readonly [start: number, length: number] | undefined
  // For animations just the place is noted. With the stream at 100, the start is 104, behind the
  // length of four bytes. It is computed before `readUInt32` moves the stream, so the order of the
  // two entries matters.
  new DrawingBinaryReader(stream).readChildren(type => {
    if (type === PageRecord.Common) stream.readWithin(stream.readUInt32(), () => readCommon(state, page, props))
    else if (type === PageRecord.CommentsOfSlide && page.drawingParentKind === 'slide') readComments(state, page)
    else if (type === timing) timingAt = [stream.pos + 4, stream.available(stream.readUInt32())]
    else others.add()
  })
  if (others.bytes) {
    // The collected records are read through a reader of their own. It needs the pictures of the
    // main stream, and damage found in it has to be passed back, because the final check of the
    // file looks at the main stream.
    const rest = new BinaryStreamReader(others.bytes)
    rest.pictures = stream.pictures
    children.readFields(rest, props)
    if (rest.damaged) stream.damaged = true
  }
  if (timingAt) {
    const [start, length] = timingAt
    // Reading the animations jumps back in the stream. The position is restored afterwards, so
    // that reading goes on behind the child records.
    const end = stream.pos
    stream.seek(start)
    props.timing = stream.readWithin(length, () =>
      timingForm.read(stream, number => drawings.findDrawing(number, page)),
    )
    stream.seek(end)
  }
  page.props = props.share()
}

function readComments({ stream, authorNames }: SlideReadState, page: SlidePage): void {
  // A record that gives no comments counts as an empty list. The author names must have been read
  // before, as the comments are built with them.
  const records = stream.readWithin(stream.readUInt32(), () => storedComments.read(stream)) ?? []
  for (const comment of buildCommentsFromRecords(records, authorNames)) {
    comment.holder = page
    page.slideComments.push(comment)
  }
}

function readCommon({ stream, drawings }: SlideReadState, page: SlidePage, props: CSlidePageProps): void {
  const reader = new DrawingBinaryReader(stream)
  const common = new CCommonAttributes()
  commonAttributes.readFields(stream, common)
  props.name = common.name
  const readMembers = (): void => {
    const members = reader.readArray(() => drawings.readDrawingObject(stream, stream.readUInt32(), page))
    // Drawings that couldn't be read are undefined and are left out.
    page.drawings.push(...members.filter((drawing): drawing is GraphicObjectBase => drawing !== undefined))
    if (page.drawingParentKind === 'slide') page.drawings.forEach(openForText)
  }
  reader.readChildren(type => {
    if (type === CommonRecord.Background) props.background = background.read(stream, stream.readUInt32())
    else if (type === CommonRecord.Drawings) {
      // Two levels are opened here: the drawings record, then the group in it. The group's name
      // and transform, which `writeCommon` stores, are passed over.
      reader.readRecord({
        child: () => reader.readRecord({ child: inside => inside === group.Members && readMembers() }),
      })
    }
  })
}

/** Writes the pages of a table: their number, then a record for each page. */
export function writePages(state: SlideWriteState, pages: readonly SlidePage[]): void {
  new DrawingBinaryWriter(state.stream).writeElements(pages, page => writePage(state, page))
}

/**
 * Reads the pages of a table. A page whose code isn't loaded yet is missing at first. A function in `state.waiting`
 * adds it later.
 */
export function readPages<Page extends SlidePage>(state: SlideReadState, createPage: () => Page): readonly Page[] {
  const { stream, waiting } = state
  const pages: Page[] = []
  let count = 0
  new DrawingBinaryReader(stream).readElements(() => {
    // The index is taken before reading, so a delayed page keeps its place. If the second of three
    // pages waits, the list is [first, gap, third] until `read` fills index 1. `start` is in front
    // of the length of the record.
    const [index, start] = [count++, stream.pos]
    const read = (): void => {
      // Each attempt begins with a new page and returns to `start`, so nothing from an attempt
      // that broke off ends up in the result.
      const page = createPage()
      stream.seek(start)
      stream.readWithin(stream.readUInt32(), () => readPage(state, page))
      pages[index] = page
    }
    try {
      read()
    } catch (cause) {
      // Other errors end the reading of the whole table.
      if (!(cause instanceof NeedsCode)) throw cause
      // The code is loaded while the other pages are read.
      void cause.load()
      waiting.push(read)
    }
  })
  // Waiting functions fill this same array later, so callers must keep it and not a copy.
  return pages
}
