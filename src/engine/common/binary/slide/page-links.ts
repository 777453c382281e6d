/**
 * Writes and reads which pages belong together, such as a slide and its layout. Files refer to pages by their index in
 * a table.
 */
import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import type { MemoryStream } from '../../base/memory-stream'
import { DrawingBinaryReader, DrawingBinaryWriter } from '../../base/records/attribute-block-records'
import { attributeBlock, attributesAlone } from '../../base/records/forms'
import { int32, record, string } from '../../base/records/records'
import type { CDrawingTheme } from '../../drawing/format/theme'
import { masterLayouts, type MasterSlide } from '../../../slide/model/master-slide'
import type { NotesMaster, NotesPage } from '../../../slide/model/notes-page'
import { pageFields } from '../../../slide/model/page-props'
import type { Slide } from '../../../slide/model/slide'
import type { SlideLayout } from '../../../slide/model/slide-layout'
import { LinkRecord } from './record-numbers'

/** The contents of a file's tables, in their order. */
export interface FilePages {
  readonly themes: readonly CDrawingTheme[]
  readonly masters: readonly MasterSlide[]
  readonly layouts: readonly SlideLayout[]
  readonly slides: readonly Slide[]
  readonly notesMasters: readonly NotesMaster[]
  readonly notes: readonly NotesPage[]
}

const none = -1

/** Reference to a page or a theme. The name only helps people who look into the file. */
class CPageReference extends record({ index: int32, name: string }) {}
const storedReference = attributesAlone(CPageReference, { index: 0, name: 1 })

class CSlideLinks extends record({ layout: int32, notes: int32 }) {}
const slideLinks = attributeBlock(CSlideLinks, { layout: 0, notes: 1 })

export function writeLinks(stream: MemoryStream, pages: FilePages): void {
  const writer = new DrawingBinaryWriter(stream)
  const { themes, masters, slides, notesMasters, notes } = pages
  const indexesOf = <Item>(items: readonly Item[]): ((item: Item | undefined) => number) => {
    const indexes = new Map(items.map((item, index) => [item, index]))
    return item => (item === undefined ? none : (indexes.get(item) ?? none))
  }
  const [themeIndex, layoutIndex] = [indexesOf(themes), indexesOf(pages.layouts)]
  const [notesIndex, notesMasterIndex] = [indexesOf(notes), indexesOf(notesMasters)]
  const write = (index: number): void => storedReference.write(stream, new CPageReference({ index }))
  writer.writeArray(LinkRecord.Masters, masters, ({ theme, layouts }) => {
    write(themeIndex(theme))
    writer.writeElements(layouts, layout => write(layoutIndex(layout)))
  })
  writer.writeArray(LinkRecord.Slides, slides, slide => {
    slideLinks.write(stream, new CSlideLinks({ layout: layoutIndex(slide.layout), notes: notesIndex(slide.notes) }))
  })
  writer.writeArray(LinkRecord.Notes, notes, ({ placeholderSource }) => write(notesMasterIndex(placeholderSource)))
  writer.writeArray(LinkRecord.NotesMasters, notesMasters, ({ theme }) => write(themeIndex(theme)))
}

/**
 * Links the pages with each other. If a damaged file gives the same layout to several masters, or the same notes to
 * several slides, only the first link counts. Links to missing pages are ignored.
 */
export function linkPages(stream: BinaryStreamReader, pages: FilePages): void {
  const { themes, masters, slides, notesMasters, notes } = pages
  const reader = new DrawingBinaryReader(stream)
  const free = { layouts: new Set(pages.layouts), notes: new Set(notes) }
  const claim = <Item>(from: Set<Item>, item: Item | undefined): Item | undefined =>
    item !== undefined && from.delete(item) ? item : undefined
  const readIndex = (): number => {
    const reference = storedReference.create()
    storedReference.readFields(stream, reference)
    return reference.index ?? none
  }
  /** Calls `readLink` for each page of `list`, with the stream at its record. */
  const readEach = <Page>(list: readonly Page[], readLink: (page: Page) => void): void => {
    let index = 0
    reader.readArray(() =>
      stream.readWithin(stream.readUInt32(), () => {
        const page = list[index++]
        if (page) readLink(page)
      }),
    )
  }
  reader.readChildren(type => {
    if (type === LinkRecord.Masters) {
      readEach(masters, master => {
        pageFields.theme.set(master, themes[readIndex()])
        const layouts = reader.readElements(() =>
          stream.readWithin(stream.readUInt32(), () => claim(free.layouts, pages.layouts[readIndex()])),
        )
        masterLayouts.insert(
          master,
          0,
          layouts.filter(layout => layout !== undefined),
        )
      })
    } else if (type === LinkRecord.Slides) {
      readEach(slides, slide => {
        const { layout = none, notes: ofSlide = none } = slideLinks.read(stream)
        pageFields.layout.set(slide, pages.layouts[layout])
        pageFields.notes.set(slide, claim(free.notes, notes[ofSlide]))
      })
    } else if (type === LinkRecord.Notes) {
      readEach(notes, page => pageFields.notesMaster.set(page, notesMasters[readIndex()]))
    } else if (type === LinkRecord.NotesMasters) {
      readEach(notesMasters, master => pageFields.theme.set(master, themes[readIndex()]))
    }
  })
}
