/** JSON formats of slides, layouts, masters and notes pages. */
import { BlackWhiteMode } from '../../base/constants/drawing-codes'
import { objectRegistry } from '../../base/object-registry'
import { enumeration, type PlainObject } from '../../base/records/records'
import { defaultColorMap } from '../../drawing/format/color-mapping'
import { createDefaultTheme } from '../../drawing/format/default-theme'
import type { CDrawingTheme } from '../../drawing/format/theme'
import { commentList } from '../../../slide/model/comments/slide-comment'
import { createDefaultMaster } from '../../../slide/model/default-master'
import { masterLayouts, MasterSlide } from '../../../slide/model/master-slide'
import { NotesMaster, NotesPage } from '../../../slide/model/notes-page'
import { CHeaderFooter, CSlideBackground, CSlidePageProps, CTextStyles } from '../../../slide/model/page-props'
import { presentationLists, type CPresentation } from '../../../slide/model/presentation'
import { Slide } from '../../../slide/model/slide'
import { SlideLayoutType } from '../../../slide/model/slide-codes'
import { SlideLayout } from '../../../slide/model/slide-layout'
import { addDrawing, type SlidePage } from '../../../slide/model/slide-page'
import { readDrawing, writeDrawing } from '../drawing-forms'
import { fill } from '../fills'
import { isObject, jsonObject, asList, asText } from '../json-forms'
import type { CJsonReader } from '../json-reader'
import type { CJsonWriter } from '../json-writer'
import { operations } from '../operations'
import { registerJsonRecord } from '../read-json'
import { styleRef } from '../style-references'
import { lstStyle } from '../text/body-props'
import { readStyleTable, writeStyleTable } from '../text/styles'
import { clrMap, readTheme, writeTheme } from '../theme'
import { readComments, writeComments } from './comments'
import { readTiming, writeTiming } from './timing'
import { transition } from './transition'

/**
 * Used in two ways: nested in the properties of a page as `cSld.bg`, and as a function pair for a
 * background on its own.
 */
const background = jsonObject(CSlideBackground, {
  bwMode: enumeration(BlackWhiteMode),
  bgPr: fill,
  bgRef: styleRef,
})
export const [writeBackground, readBackground] = operations(background)

/** Properties of all kinds of pages. Each kind uses only some of them. */
const names = {
  clrMap: ['clrMapOvr', clrMap],
  name: 'cSld.name',
  background: ['cSld.bg', background],
  hf: jsonObject(CHeaderFooter, {}),
  matchingName: 'matchingName',
  type: ['layoutType', enumeration(SlideLayoutType)],
  transition,
  txStyles: jsonObject(CTextStyles, { titleStyle: lstStyle, bodyStyle: lstStyle, otherStyle: lstStyle }),
  notesStyle: lstStyle,
  // Other pages, and the animations, which refer to drawings on this page. They are written separately.
  layout: false,
  notes: false,
  notesMaster: false,
  theme: false,
  timing: false,
} as const
const ofPages = jsonObject(CSlidePageProps, names)
/**
 * Differs from `ofPages` only in the color map, which notes masters have under `clrMap` instead of
 * `clrMapOvr`. Reading and writing have to use the same form, or the color map is lost.
 */
const ofNotesMasters = jsonObject(CSlidePageProps, { ...names, clrMap })

// All kinds of pages

function writePage(writer: CJsonWriter, { props, drawings }: SlidePage, form = ofPages): PlainObject {
  // The form already creates `cSld` if the page has a name or background. That is why `cSld` is
  // merged with the drawings below: replacing it by an object with only `spTree` would drop both.
  const plain = form.toPlain(props)
  // Drawings without a JSON format are left out, so positions in `spTree` can differ from those in
  // `drawings`.
  const spTree = drawings.flatMap(drawing => writeDrawing(writer, drawing) ?? [])
  return {
    ...plain,
    cSld: { ...(isObject(plain.cSld) && plain.cSld), spTree },
    timing: writeTiming(props.timing),
  }
}

/**
 * Returns properties that the caller may still complete, such as by a theme or layout, before it
 * shares them and creates the page. If nothing can be read, they are empty.
 */
function readProps(plain: Readonly<PlainObject>, form = ofPages): CSlidePageProps {
  return form.fromPlain(plain) ?? new CSlidePageProps()
}

/**
 * Fills a page that was just created from the JSON. The drawings are read inside `readPage`, so
 * that a number used on a slide isn't mistaken for the same number on its layout or notes.
 * Drawings that can't be read are skipped, and the others keep their order.
 */
function fillPage(reader: CJsonReader, { cSld, timing }: Readonly<PlainObject>, page: SlidePage): void {
  // At this point the page has none of the drawings in `spTree` yet.
  readTiming(reader, timing, page)
  reader.readPage(() => {
    for (const plainDrawing of asList(isObject(cSld) ? cSld.spTree : undefined)) {
      const drawing = readDrawing(reader, plainDrawing)
      if (drawing) addDrawing(page, drawing)
    }
  })
}

/**
 * Returns the page to which the JSON refers by id. If the JSON contains no pages of this kind, the page is looked for
 * in `known`. Returns undefined if there is none.
 */
function named<Page extends SlidePage>(
  readPages: ReadonlyMap<string, Page>,
  known: readonly Page[],
  plain: unknown,
): Page | undefined {
  const id = asText(plain) ?? ''
  // The ids of the open presentation only count if the JSON brought no pages of this kind.
  // Otherwise an unknown id gives undefined, and the caller chooses a replacement. Comparing with
  // `known` makes sure that a registered object of another kind or from elsewhere isn't returned.
  return readPages.get(id) ?? (readPages.size === 0 ? known.find(page => page === objectRegistry.get(id)) : undefined)
}

/**
 * A theme is either written completely or as the id of one that this reader has already read, see
 * `writeNotesMaster`. Anything else gives the default theme, so that masters always have one.
 */
function readNamedTheme(reader: CJsonReader, plain: unknown): CDrawingTheme {
  const known = reader.themes.get(asText(plain) ?? '')
  return isObject(plain) ? readTheme(reader, plain) : (known ?? createDefaultTheme())
}

// Masters and layouts

export function writeLayout(writer: CJsonWriter, layout: SlideLayout): PlainObject {
  // `type` is the type of the record, by which `readJson` finds the function to call. The kind of
  // layout is in `layoutType` instead, so the two don't collide.
  return { id: layout.id, master: layout.master?.id, ...writePage(writer, layout), type: 'sldLayout' }
}

/** Reads a layout, which doesn't belong to a master yet. */
export function readLayout(reader: CJsonReader, plain: Readonly<PlainObject>): SlideLayout {
  return reader.run(() => {
    const layout = new SlideLayout(readProps(plain).share())
    fillPage(reader, plain, layout)
    const id = asText(plain.id)
    // Slides that are read later find the layout by this id.
    if (id !== undefined) reader.layouts.set(id, layout)
    return layout
  })
}

/**
 * Without `withLayouts`, the list of layouts is empty and they have to be written elsewhere, as
 * `writeSlideRange` does. A thumbnail is only written if it is a data URL, which contains the
 * image itself.
 */
export function writeMaster(writer: CJsonWriter, master: MasterSlide, withLayouts = false): PlainObject {
  const { theme, layouts, thumbnail } = master
  return {
    id: master.id,
    theme: theme && writeTheme(writer, theme),
    ...writePage(writer, master),
    sldLayoutLst: withLayouts ? layouts.map(layout => writeLayout(writer, layout)) : [],
    imgBase64: thumbnail?.startsWith('data:') ? thumbnail : undefined,
    type: 'sldMaster',
  }
}

/** Reads a master slide and adds it to the presentation. Its thumbnail isn't read, because it is drawn again. */
export function readMaster(reader: CJsonReader, plain: Readonly<PlainObject>): MasterSlide {
  return reader.run(() => {
    const props = readProps(plain)
    // The form leaves out the theme, so it is set here, before the properties are shared.
    props.theme = readNamedTheme(reader, plain.theme)
    props.clrMap ??= defaultColorMap
    const master = new MasterSlide(reader.presentation, props.share())
    fillPage(reader, plain, master)
    const layouts = asList(plain.sldLayoutLst).flatMap(plainLayout =>
      isObject(plainLayout) ? readLayout(reader, plainLayout) : [],
    )
    // Needs no recorded change, because the master isn't in the presentation yet. The layouts come
    // with it when `joinMaster` has it inserted.
    masterLayouts.insert(master, 0, layouts)
    const id = asText(plain.id)
    if (id !== undefined) reader.masters.set(id, master)
    joinMaster(reader, master)
    return master
  })
}

/**
 * Makes the master known as new at once, but inserts it only when the outermost `run` ends and
 * changes are recorded again. The index is determined at that time too. Without a presentation,
 * the master is only listed in `newMasters`.
 */
function joinMaster(reader: CJsonReader, master: MasterSlide): void {
  const { presentation } = reader
  reader.newMasters.push(master)
  if (!presentation) return
  const { slideMasters } = presentation
  reader.join(() => presentationLists.slideMasters.insert(presentation, slideMasters.length, [master]))
}

/**
 * Returns the master for layouts without one: the last used master if it has layouts, otherwise the first one. Creates
 * a master if there is none.
 */
function usualMaster(reader: CJsonReader): MasterSlide {
  const { lastMaster, slideMasters = [], size } = reader.presentation ?? {}
  // New masters aren't in `slideMasters` before the end of the conversion. If three layouts
  // without a master are read into a presentation that has none, the first call creates one, and
  // the other two find it in `newMasters`.
  const used = lastMaster && lastMaster.layouts.length > 0 ? lastMaster : (slideMasters[0] ?? reader.newMasters[0])
  if (used) return used
  const created = createDefaultMaster(size ?? new Slide().size)
  created.presentation = reader.presentation
  joinMaster(reader, created)
  return created
}

/**
 * Adds a layout behind the others of its master. A new master gets it immediately, because
 * inserting the master later is the recorded change. A master that is already in the presentation
 * must only change by a recorded step, so the insertion waits for the end.
 */
function addLayout(reader: CJsonReader, layout: SlideLayout, master: MasterSlide): void {
  const add = (): void => masterLayouts.insert(master, master.layouts.length, [layout])
  if (reader.newMasters.includes(master)) return add()
  // Set in advance, because the layout is already used by slides before it is inserted.
  layout.master = master
  reader.join(add)
}

// Notes

export function writeNotesMaster(writer: CJsonWriter, master: NotesMaster): PlainObject {
  // A theme that this writer has already written is given only by its id. Reading it then depends
  // on the same reader having read the complete theme before.
  const { theme } = master
  const isKnown = theme && writer.themes.has(theme.id)
  return {
    id: master.id,
    ...writePage(writer, master, ofNotesMasters),
    theme: isKnown ? theme.id : theme && writeTheme(writer, theme),
    type: 'notesMaster',
  }
}

/** Reads a notes master and adds it to the presentation. */
export function readNotesMaster(reader: CJsonReader, plain: Readonly<PlainObject>): NotesMaster {
  return reader.run(() => {
    const { presentation } = reader
    const props = readProps(plain, ofNotesMasters)
    props.theme = readNamedTheme(reader, plain.theme)
    props.clrMap ??= defaultColorMap
    const master = new NotesMaster(presentation, props.share())
    fillPage(reader, plain, master)
    const id = asText(plain.id)
    if (id !== undefined) reader.notesMasters.set(id, master)
    if (presentation) {
      const { notesMasters } = presentation
      // As in `joinMaster`, the insertion waits until changes are recorded again.
      reader.join(() => presentationLists.notesMasters.insert(presentation, notesMasters.length, [master]))
    }
    return master
  })
}

/**
 * The notes master is written only as an id, although `readNotes` also accepts a complete one.
 */
export function writeNotes(writer: CJsonWriter, notes: NotesPage): PlainObject {
  return { ...writePage(writer, notes), master: notes.placeholderSource?.id, type: 'notes' }
}

export function readNotes(reader: CJsonReader, plain: Readonly<PlainObject>): NotesPage {
  return reader.run(() => {
    const { notesMasters = [] } = reader.presentation ?? {}
    const props = readProps(plain)
    // If the id leads to no notes master, the first one of the presentation is used. The result is
    // undefined if there is none either.
    props.notesMaster = isObject(plain.master)
      ? readNotesMaster(reader, plain.master)
      : (named(reader.notesMasters, notesMasters, plain.master) ?? notesMasters[0])
    const notes = new NotesPage(props.share())
    fillPage(reader, plain, notes)
    return notes
  })
}

// Slides

/** Which pages are written completely together with a slide, instead of only their ids. */
interface WithPages {
  /**
   * Has no effect together with `allLayouts`, because the layout is then expected among those of
   * the master.
   */
  readonly layouts?: boolean
  /**
   * Has an effect only together with `layouts` or `allLayouts`, see `hasPages`.
   */
  readonly masters?: boolean
  /** Whether masters contain all of their layouts. The layout of a slide is then not written separately. */
  readonly allLayouts?: boolean
}

/**
 * Masters alone aren't enough: with just `{ masters: true }` the result is false and only ids are
 * written. Otherwise the JSON would have a master with an empty list of layouts, and the slide
 * would refer to a layout that isn't included.
 */
const hasPages = ({ layouts, masters, allLayouts }: WithPages): boolean =>
  layouts === true || (masters === true && allLayouts === true)

/** Writes a slide. Its layout and master are written as ids, unless `options` say otherwise. */
export function writeSlide(writer: CJsonWriter, slide: Slide, options: WithPages = {}): PlainObject {
  const { notes, layout, master, slideComments } = slide
  const whole = hasPages(options)
  return {
    notes: notes && writeNotes(writer, notes),
    master: whole && options.masters && master ? writeMaster(writer, master, options.allLayouts) : master?.id,
    layout: whole && !options.allLayouts && layout ? writeLayout(writer, layout) : layout?.id,
    ...writePage(writer, slide),
    comments: slideComments.length > 0 ? writeComments(slideComments) : undefined,
    type: 'slide',
  }
}

/** Reads a slide, which isn't part of the presentation yet. */
export function readSlide(reader: CJsonReader, plain: Readonly<PlainObject>): Slide {
  return reader.run(() => {
    const props = readProps(plain)
    // The layout has to be known before the slide is created, because it is one of the shared
    // properties.
    props.layout = readLayoutOf(reader, plain)
    if (isObject(plain.notes)) props.notes = readNotes(reader, plain.notes)
    const slide = new Slide(reader.presentation, props.share())
    fillPage(reader, plain, slide)
    const comments = readComments(plain.comments)
    if (comments.length > 0) commentList.insert(slide, 0, comments)
    return slide
  })
}

/**
 * Finds the layout of a slide, and adds pages that are written inside of the slide. A complete
 * layout is used as it is. Otherwise the id decides, followed by the first layout of the master in
 * the JSON, the layout of the current slide, and the first layout of the usual master.
 */
function readLayoutOf(reader: CJsonReader, plain: Readonly<PlainObject>): SlideLayout | undefined {
  const { presentation } = reader
  const ownLayout = isObject(plain.layout) ? readLayout(reader, plain.layout) : undefined
  // Has to come before the search by id below. With `allLayouts`, the slide has only the id of its
  // layout, and reading the master is what enters that layout in `reader.layouts`.
  const master = isObject(plain.master) ? readMaster(reader, plain.master) : undefined
  if (ownLayout) {
    addLayout(reader, ownLayout, master ?? usualMaster(reader))
    return ownLayout
  }
  const known = presentation?.slideMasters.flatMap(({ layouts }) => layouts) ?? []
  return (
    named(reader.layouts, known, plain.layout) ??
    master?.layouts[0] ??
    presentation?.currentSlide?.layout ??
    usualMaster(reader).layouts[0]
  )
}

/**
 * Writes the slides from index `first` to `last` for copying. Masters and layouts are written only if `options` say so,
 * and only once, in lists of their own.
 */
export function writeSlideRange(
  writer: CJsonWriter,
  { slides }: Pick<CPresentation, 'slides'>,
  first: number,
  last: number,
  options: WithPages = {},
): PlainObject {
  const masters: PlainObject[] = []
  const layouts: PlainObject[] = []
  // Also marks the page as written, so it returns true only once for each page. If five slides
  // share a master, the master is written with the first of them.
  const isNew = (page: SlidePage): boolean => {
    const isKnown = writer.written.has(page)
    writer.written.add(page)
    return !isKnown
  }
  // Both ends are included: `first` 2 and `last` 4 give three slides. A negative `first` is raised
  // to 0, because `slice` would count it from the end.
  const written = slides.slice(Math.max(first, 0), last + 1).map(slide => {
    const { master, layout } = slide
    if (hasPages(options)) {
      if (options.masters && master && isNew(master)) masters.push(writeMaster(writer, master, options.allLayouts))
      if (!options.allLayouts && layout && isNew(layout)) layouts.push(writeLayout(writer, layout))
    }
    // Called without options, so that slides contain only ids of the pages in the two lists.
    return writeSlide(writer, slide)
  })
  // The styles come after all pages, because the writer collects them while it writes what refers
  // to them.
  return { masters, layouts, slides: written, styles: writeStyleTable(writer), type: 'slides' }
}

/** Reads copied slides, which aren't part of the presentation yet. Their masters are added to it. */
export function readSlideRange(reader: CJsonReader, plain: Readonly<PlainObject>): readonly Slide[] {
  const objects = (plainList: unknown): readonly Readonly<PlainObject>[] => asList(plainList).filter(isObject)
  // The outer `run` holds everything together. Without it, each master would be a conversion of
  // its own and be inserted before its layouts are read.
  return reader.run(() => {
    // The order matters from here on: styles are looked up by the content of pages, masters by
    // layouts, and layouts by slides. As long as the reader has no styles, ids would be taken for
    // those of the open document.
    readStyleTable(reader, plain.styles)
    for (const plainMaster of objects(plain.masters)) readMaster(reader, plainMaster)
    for (const plainLayout of objects(plain.layouts)) {
      const master = reader.masters.get(asText(plainLayout.master) ?? '')
      addLayout(reader, readLayout(reader, plainLayout), master ?? usualMaster(reader))
    }
    return objects(plain.slides).map(plainSlide => readSlide(reader, plainSlide))
  })
}

// Importing this module is what makes these types known to `readJson`. Without it, they would be
// treated as drawings or items of a paragraph.
registerJsonRecord('sldMaster', readMaster)
registerJsonRecord('sldLayout', readLayout)
// A single slide is returned as a list, so that callers handle it like a copied range.
registerJsonRecord('slide', (reader, plain) => [readSlide(reader, plain)])
registerJsonRecord('slides', readSlideRange)
