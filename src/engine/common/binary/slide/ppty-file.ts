/** Writes and reads presentations as payloads. */
import { BinaryStreamReader } from '../../base/binary-stream-reader'
import { createGuid } from '../../base/guid'
import { runWithoutHistory } from '../../base/history/run-without-history'
import { MemoryStream } from '../../base/memory-stream'
import { objectRegistry } from '../../base/object-registry'
import { DrawingBinaryReader, DrawingBinaryWriter } from '../../base/records/attribute-block-records'
import { CDrawingTheme } from '../../drawing/format/theme'
import {
  buildCommentsFromRecords,
  collectCommentsForWrite,
  CommentAuthors,
} from '../../../slide/model/comments/comment-records'
import { createDefaultMaster } from '../../../slide/model/default-master'
import { MasterSlide } from '../../../slide/model/master-slide'
import { NotesMaster, NotesPage } from '../../../slide/model/notes-page'
import { CPresentation, presentationLists } from '../../../slide/model/presentation'
import { CPresentationProps } from '../../../slide/model/presentation-props'
import { Slide } from '../../../slide/model/slide'
import { SlideLayout } from '../../../slide/model/slide-layout'
import { WordStyle } from '../../../word/text/styles/word-style'
import { DrawingContentLoader } from '../drawing/content-loader'
import { DrawingContentWriter, type ContentWriterOptions } from '../drawing/content-writer'
import { DocumentMedia } from '../drawing/document-media'
import { readPictureList, writePictureList } from '../drawing/picture-list'
import { readProperties, writeProperties } from '../properties-table'
import { TableDirectory, TableDirectoryWriter } from '../table-directory'
import { parseTextEnvelope, writeTextEnvelope } from '../text-envelope'
import { copyFields } from '../stored-fields'
import { storedAuthors } from './comment-records'
import type { SlideReadState, SlideWriteState } from './file-states'
import { linkPages, writeLinks, type FilePages } from './page-links'
import { readPages, writePages } from './page-records'
import { CStoredPresentation, storedPresentation } from './presentation-records'
import { PptyTable } from './record-numbers'

/** Parts of a file that the model doesn't have. They are written again with the next save. */
interface FileParts {
  /**
   * Used for both reading and writing, so that pictures of a file are still at hand for the next
   * save.
   */
  readonly media: DocumentMedia
  keptTables: ReadonlyMap<number, Uint8Array>
}

/**
 * The weak keys let these parts go together with their presentation.
 */
const partsOfFiles = new WeakMap<CPresentation, FileParts>()

/**
 * Creates the parts at first use, so a presentation that never came from a file can be written
 * too. It then has no kept tables.
 */
function partsOf(presentation: CPresentation): FileParts {
  let parts = partsOfFiles.get(presentation)
  if (!parts) partsOfFiles.set(presentation, (parts = { media: new DocumentMedia(), keptTables: new Map() }))
  return parts
}

/** Ids of the table styles in files. */
const styleNames = new WeakMap<WordStyle, string>()

/**
 * A style from a file keeps the id it had there, since `readTables` enters it in `styleNames`.
 * Other styles get a new GUID once. Remembering it matters because the table of styles and the
 * drawings that refer to a style must use the same id.
 */
function nameOfStyle(style: WordStyle): string {
  let name = styleNames.get(style)
  if (name === undefined) styleNames.set(style, (name = `{${createGuid()}}`))
  return name
}

export function writePptyFile(presentation: CPresentation, userName?: string): Uint8Array<ArrayBuffer> {
  const { keptTables } = partsOf(presentation)
  const tables = writeTables(presentation, { mode: 'file' }, pagesOf(presentation), keptTables, userName)
  return writeTextEnvelope('PPTY', tables)
}

/**
 * Writes some slides as a presentation that other documents can read with `readCopiedSlides`. `otherPicture` can replace
 * pictures: see `ContentWriterOptions`.
 */
export function writeCopiedSlides(
  presentation: CPresentation,
  slides: readonly Slide[],
  otherPicture?: ContentWriterOptions['otherPicture'],
): Uint8Array<ArrayBuffer> {
  // The sets make sure that a layout shared by several slides is written once: three slides with
  // two different layouts give two entries. `?? []` drops slides without a layout.
  const layouts = [...new Set(slides.flatMap(({ layout }) => layout ?? []))]
  const masters = [...new Set(slides.flatMap(({ master }) => master ?? []))]
  const notes = slides.flatMap(page => page.notes ?? [])
  const notesMasters = [...new Set(notes.flatMap(page => page.props.notesMaster ?? []))]
  const themes = [...new Set([...masters, ...notesMasters].flatMap(({ theme }) => theme ?? []))]
  const pages = { themes, masters, layouts, slides, notesMasters, notes }
  // Unlike a file, the result has no text envelope, and the kept tables of the presentation are
  // not copied.
  return writeTables(presentation, { mode: 'clipboard', otherPicture }, pages, new Map())
}

function writeTables(
  presentation: CPresentation,
  { mode, otherPicture }: Pick<ContentWriterOptions, 'mode' | 'otherPicture'>,
  pages: FilePages,
  keptTables: FileParts['keptTables'],
  userName?: string,
): Uint8Array<ArrayBuffer> {
  const { media } = partsOf(presentation)
  const { tableStyles } = presentation
  const stream = new MemoryStream()
  const drawings = new DrawingContentWriter({
    ...(mode && { mode }),
    media,
    otherPicture,
    // Drawings refer to table styles by their ids in the model. Files need the ids from
    // `nameOfStyle`. An id without a style gives undefined.
    nameTableStyle: id => {
      const style = tableStyles.get(id)
      return style && nameOfStyle(style)
    },
  })
  drawings.nameIn(stream)
  // Collects authors while the comments of the presentation and the pages are written.
  const authors = new CommentAuthors()
  const state: SlideWriteState = { presentation, stream, drawings, authors }
  const writer = new DrawingBinaryWriter(stream)
  // The number of tables is fixed before the first one is written: those of `PptyTable` plus the
  // kept ones. A new table therefore needs an entry in `PptyTable`.
  const directory = new TableDirectoryWriter(stream, Object.keys(PptyTable).length + keptTables.size)
  directory.writeTable(PptyTable.Properties, () => writeProperties({ stream, document: presentation }, userName))
  directory.writeTable(PptyTable.Presentation, () => {
    const stored = copyFields(CStoredPresentation, presentation.props)
    // Comments on the whole presentation don't go along with copied slides. Comments on the slides
    // themselves are still written by `writePage`.
    const comments = mode === 'clipboard' ? [] : collectCommentsForWrite(presentation.slideComments, authors)
    if (comments.length > 0) stored.comments = comments
    storedPresentation.write(stream, stored)
  })
  directory.writeTable(PptyTable.TableStyles, () =>
    writer.writeElements(tableStyles.items, style => drawings.writeTableStyle(stream, nameOfStyle(style), style.props)),
  )
  directory.writeTable(PptyTable.Themes, () =>
    writer.writeElements(pages.themes, theme => drawings.writeTheme(stream, theme)),
  )
  directory.writeTable(PptyTable.Masters, () => writePages(state, pages.masters))
  directory.writeTable(PptyTable.Layouts, () => writePages(state, pages.layouts))
  // Fields are renewed in all slides before the first one is written, so the file gets their
  // current content.
  for (const slide of pages.slides) slide.renewFields()
  directory.writeTable(PptyTable.Slides, () => writePages(state, pages.slides))
  directory.writeTable(PptyTable.NotesMasters, () => writePages(state, pages.notesMasters))
  directory.writeTable(PptyTable.Notes, () => writePages(state, pages.notes))
  directory.writeTable(PptyTable.Links, () => writeLinks(stream, pages))
  for (const [id, body] of keptTables) directory.writeTable(id, () => stream.writeBytes(body))
  // Has to follow the presentation and all pages, because writing those fills `authors`. The
  // reader can still start with this table, as it finds tables through the directory.
  directory.writeTable(PptyTable.CommentAuthors, () => storedAuthors.write(stream, authors.list))
  // Written last, because the pictures are only known when all drawings have been written.
  directory.writeTable(PptyTable.Pictures, () => writePictureList(stream, drawings.end()))
  return stream.getData()
}

/**
 * Layouts are gathered from their masters and notes from their slides, so both follow the order of
 * their owners. A theme used by several masters appears once.
 */
function pagesOf({ slides, slideMasters: masters, notesMasters }: CPresentation): FilePages {
  return {
    themes: [...new Set([...masters, ...notesMasters].flatMap(({ theme }) => theme ?? []))],
    masters,
    layouts: masters.flatMap(({ layouts }) => layouts),
    slides,
    notesMasters,
    notes: slides.flatMap(({ notes }) => notes ?? []),
  }
}

/** Reads into a new presentation. Throws if the payload is damaged. */
export function readPptyFile(payload: string | Uint8Array, presentation: CPresentation): void {
  // Runs both steps at once. If `NeedsCode` is thrown, the state of the reading is lost, and the
  // caller has to start again with a new presentation.
  beginPptyFile(payload, presentation)()
}

/**
 * Reads everything that can be read at once. The returned function reads the rest. It throws `NeedsCode` if a page
 * needs code that isn't loaded yet, and continues from there when it is called again.
 */
export function beginPptyFile(payload: string | Uint8Array, presentation: CPresentation): () => void {
  // The second step can run much later than the first, so it is wrapped separately.
  const finish = whileReading(() => readTables(presentation, parseTextEnvelope(payload)))
  return () => whileReading(finish)
}

/**
 * Returns a presentation that contains only the copied slides, and whose objects are not registered. Throws if it is
 * damaged.
 */
export function readCopiedSlides(bytes: Uint8Array): CPresentation {
  // Creating the presentation is inside the callback as well, because its own objects must not be
  // registered either.
  return objectRegistry.withoutRegistration(() => {
    const presentation = new CPresentation()
    whileReading(() => readTables(presentation, new BinaryStreamReader(bytes))())
    return presentation
  })
}

/**
 * This covers synchronous work. Anything that `step` returns to be called later needs its own
 * call, as in `beginPptyFile`.
 */
function whileReading<Result>(step: () => Result): Result {
  return objectRegistry.whileLoading(() => runWithoutHistory(step))
}

/**
 * Tables with other ids are kept as bytes and written back unchanged.
 */
const knownTables: ReadonlySet<number> = new Set(Object.values(PptyTable))

/**
 * Reads the tables, each after those that it refers to. The returned function finishes reading, once the code for all
 * pages is loaded.
 */
function readTables(presentation: CPresentation, stream: SlideReadState['stream']): () => void {
  const parts = partsOf(presentation)
  const directory = new TableDirectory(stream)
  // Styles by their ids in the file. The map is filled from the table of styles, which must be
  // read before any drawing that looks up a style.
  const styles = new Map<string, WordStyle>()
  const drawings = new DrawingContentLoader({ media: parts.media, findTableStyle: name => styles.get(name)?.id })
  drawings.nameIn(stream)
  const authorNames = new Map<number, string>()
  const waiting: (() => void)[] = []
  const state: SlideReadState = { presentation, stream, drawings, authorNames, waiting }
  const reader = new DrawingBinaryReader(stream)
  // The list stays empty if the directory doesn't call the function for the table.
  const readList = <Item>(table: number, readItem: () => readonly Item[]): readonly Item[] => {
    let items: readonly Item[] = []
    directory.readTable(table, () => (items = readItem()))
    return items
  }

  parts.keptTables = directory.keepOthers(knownTables)
  // Kept tables are not interpreted, so it is unknown which pictures they use. All pictures are
  // kept in that case.
  if (parts.keptTables.size > 0) drawings.keepAllPictures()
  // Pictures come first here although they are written last, because the drawings read later refer
  // to them.
  directory.readTable(PptyTable.Pictures, () => readPictureList(stream, parts.media))
  directory.readTable(PptyTable.Properties, () => readProperties({ stream, document: presentation }))
  directory.readTable(PptyTable.CommentAuthors, () => {
    // Authors without an id are skipped, as no comment could refer to them. A missing name becomes
    // an empty text.
    for (const { id, name = '' } of storedAuthors.read(stream) ?? []) if (id !== undefined) authorNames.set(id, name)
  })
  directory.readTable(PptyTable.Presentation, () => {
    const stored = storedPresentation.read(stream)
    // The stored record also holds the comments, so the properties are copied out of it and the
    // comments are added separately.
    presentation.props = copyFields(CPresentationProps, stored).share()
    presentation.onSizeChanged()
    for (const comment of buildCommentsFromRecords(stored.comments ?? [], authorNames, true)) {
      comment.holder = presentation
      presentation.slideComments.push(comment)
    }
  })
  directory.readTable(PptyTable.TableStyles, () => {
    reader.readElements(() => {
      const storedStyle = drawings.readTableStyle(stream, stream.readUInt32())
      // If two styles have the same id, the first one counts.
      if (!storedStyle || styles.has(storedStyle.id)) return
      const style = new WordStyle(storedStyle.props)
      // Without this entry the next save would give the style a new id.
      styleNames.set(style, storedStyle.id)
      styles.set(storedStyle.id, style)
      presentation.tableStyles.add(style)
    })
  })
  // The lists are read in the order written here: themes, masters, layouts, slides, notes masters,
  // notes. Lists of pages can still have gaps at this point.
  const pages: FilePages = {
    themes: readList(PptyTable.Themes, () =>
      reader.readElements(() => new CDrawingTheme(drawings.readTheme(stream, stream.readUInt32()))),
    ),
    masters: readList(PptyTable.Masters, () => readPages(state, () => new MasterSlide(presentation))),
    layouts: readList(PptyTable.Layouts, () => readPages(state, () => new SlideLayout())),
    slides: readList(PptyTable.Slides, () => readPages(state, () => new Slide(presentation))),
    notesMasters: readList(PptyTable.NotesMasters, () => readPages(state, () => new NotesMaster(presentation))),
    notes: readList(PptyTable.Notes, () => readPages(state, () => new NotesPage())),
  }
  return () => {
    // A function is removed after it has succeeded. If the second of three throws `NeedsCode`, two
    // remain, and the next call begins with the one that failed.
    for (; waiting[0]; waiting.shift()) waiting[0]()
    // Links connect the pages with each other, so the lists must be complete by now.
    directory.readTable(PptyTable.Links, () => linkPages(stream, pages))
    // Missing or damaged content would be lost with the next save.
    if (stream.damaged || !directory.ids.includes(PptyTable.Slides)) throw new Error('The payload is damaged')
    drawings.end()
    // Comes after the check for damage, so a damaged payload never adds its pages to the
    // presentation.
    addPages(presentation, pages)
  }
}

/**
 * Adds the pages to the presentation. If no master has a layout, the default master is added. Slides without a layout
 * get the first one.
 */
function addPages(presentation: CPresentation, { masters, notesMasters, slides }: FilePages): void {
  // One layout in any master is enough to use the masters as they are. Otherwise the default
  // master goes behind them, so that there is a layout for the slides.
  const all = masters.some(({ layouts }) => layouts.length > 0)
    ? masters
    : [...masters, createDefaultMaster(presentation.size)]
  presentationLists.slideMasters.insert(presentation, 0, all)
  presentationLists.notesMasters.insert(presentation, 0, notesMasters)
  // The first layout in the order of the masters, which isn't necessarily one of the first master.
  const [first] = all.flatMap(({ layouts }) => layouts)
  for (const slide of slides) {
    if (slide.layout) continue
    // Properties are changed in a copy, which then replaces the shared ones.
    const props = slide.props.copy()
    props.layout = first
    slide.props = props.share()
  }
  // Slides are inserted last, when the masters are in place and the missing layouts are filled in.
  presentationLists.slides.insert(presentation, 0, slides)
}
