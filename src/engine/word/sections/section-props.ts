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

/** Headers or footers of a section. If one is undefined, that of the previous section is used. */
export interface HeaderFooterSlots {
  first: CHeaderFooterPart | undefined
  default: CHeaderFooterPart | undefined
  even: CHeaderFooterPart | undefined
}

/**
 * Section of a document, with its page size, margins, columns, headers and footers. It ends with the paragraph that
 * refers to it, or with the document. The recorded setters are in `section-changes`.
 */
export class CSectionProps implements SectionProps, RecordedObject {
  readonly classNumber = SectionDFH.Section
  readonly isSection = true
  readonly id: string
  document: SectionsDocument | undefined
  /** Shared settings, which are never changed in place. Setters replace them with a changed copy. */
  settings: Readonly<CSectionSettings> = noSettings
  readonly headerReference: HeaderFooterSlots = { first: undefined, default: undefined, even: undefined }
  readonly footerReference: HeaderFooterSlots = { first: undefined, default: undefined, even: undefined }

  constructor(document?: SectionsDocument, id = objectRegistry.newId()) {
    this.document = document
    this.id = id
    objectRegistry.register(this)
  }

  /** Width and height of a page, in mm. */
  get pageSize(): { readonly width: number; readonly height: number } {
    return pageSizeOf(this.settings)
  }

  /**
   * Returns the box of the body on a page, in mm, as the margins define it. A high header or footer can make the body
   * smaller.
   */
  getContentFrame(page: number): PageFrame {
    return frameOf(this.settings, page, this.document)
  }

  /** Returns the columns from left to right. There is always at least one. */
  getColumns(page: number): readonly ColumnFrame[] {
    return columnsOf(this.settings, this.getContentFrame(page))
  }

  /** Returns the width of the text with all its columns, in mm. */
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
