import type { BinaryStreamReader } from '../../common/base/binary-stream-reader'
import { registerObjectClass } from '../../common/base/history/zyl-dfh'
import type { MemoryStream } from '../../common/base/memory-stream'
import { objectRegistry, type RecordedObject } from '../../common/base/object-registry'
import type { PageFrame } from '../blocks/container-owner'
import type { SectionProps } from '../text/item-contract'
import type { CHeaderFooterPart } from './header-footer-part'
import { columnsOf, frameOf, pageSizeOf, type ColumnFrame } from './section-columns'
import { SectionDFH } from './section-dfh'
import { CSectionSettings } from './section-settings'
import type { SectionsDocument } from './sections-document'

export const headerFooterSides = ['headerReference', 'footerReference'] as const
export type HeaderFooterSide = (typeof headerFooterSides)[number]

export const headerFooterSlots = ['first', 'default', 'even'] as const
export type HeaderFooterSlot = (typeof headerFooterSlots)[number]

/** The headers or the footers of a section. An empty slot has that of the section before. */
export interface HeaderFooterSlots {
  first: CHeaderFooterPart | undefined
  default: CHeaderFooterPart | undefined
  even: CHeaderFooterPart | undefined
}

/**
 * A section of a document: the size of its pages, their margins and columns, headers and footers. It ends with the paragraph
 * that holds it; the last one belongs to the document. `section-changes` has the recorded setters.
 */
export class CSectionProps implements SectionProps, RecordedObject {
  readonly classNumber = SectionDFH.Section
  readonly isSection = true
  readonly id: string
  document: SectionsDocument | undefined
  /** Shared: setters put a changed copy here. */
  settings: Readonly<CSectionSettings> = noSettings
  readonly headerReference: HeaderFooterSlots = { first: undefined, default: undefined, even: undefined }
  readonly footerReference: HeaderFooterSlots = { first: undefined, default: undefined, even: undefined }

  constructor(document?: SectionsDocument, id = objectRegistry.newId()) {
    this.document = document
    this.id = id
    objectRegistry.register(this)
  }

  /** In mm. */
  get pageSize(): { readonly width: number; readonly height: number } {
    return pageSizeOf(this.settings)
  }

  /** Where the text of the body may stand on a page of the document, if no header takes more. */
  getContentFrame(page: number): PageFrame {
    return frameOf(this.settings, page, this.document)
  }

  /** From left to right. There is always one. */
  getColumns(page: number): readonly ColumnFrame[] {
    return columnsOf(this.settings, this.getContentFrame(page))
  }

  /** The width of the text with all its columns. */
  getTextWidth(): number {
    const { x, xLimit } = this.getContentFrame(0)
    return xLimit - x
  }

  writeRecord(stream: MemoryStream): void {
    this.settings.write(stream)
  }

  readRecord(stream: BinaryStreamReader): void {
    this.settings = new CSectionSettings().read(stream).share()
  }
}

const noSettings = new CSectionSettings().share()

registerObjectClass(SectionDFH.Section, id => new CSectionProps(undefined, id))
