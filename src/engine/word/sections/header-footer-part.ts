import type { BinaryStreamReader } from '../../common/base/binary-stream-reader'
import { ObjectLock } from '../../common/base/co-editing/object-lock'
import { registerObjectClass } from '../../common/base/history/zyl-dfh'
import type { MemoryStream } from '../../common/base/memory-stream'
import { objectRegistry, type RecordedObject } from '../../common/base/object-registry'
import { CBlockContainer } from '../blocks/block-container'
import { copyContainer } from '../blocks/container-copy'
import type { ContainerOwner, PageFrame } from '../blocks/container-owner'
import type { DocumentPart } from '../text/fields/field-document'
import type { CHeaderFooterManager } from './header-footer-manager'
import { SectionDFH } from './section-dfh'
import type { SectionsDocument } from './sections-document'

/** A header or footer. Many pages can show the same one. */
export class CHeaderFooterPart implements ContainerOwner, RecordedObject, DocumentPart {
  readonly classNumber = SectionDFH.HeaderFooter
  readonly id: string
  manager: CHeaderFooterManager | undefined
  containerKind: 'header' | 'footer'
  content: CBlockContainer
  /** Page for which the part was last laid out, or -1. */
  currentPage = -1
  /** Box in which the part was last laid out. Undefined if its content has changed since. */
  laidOutIn: PageFrame | undefined = undefined
  /** Position at which a footer had to end in its last layout, in mm. */
  lowest = 0
  /** Whether the content differs from page to page, for example because it shows the page number. */
  isBoundToPage = false
  readonly lock = new ObjectLock()

  constructor(manager?: CHeaderFooterManager, containerKind: 'header' | 'footer' = 'header', id?: string) {
    this.id = id ?? objectRegistry.newId()
    this.manager = manager
    this.containerKind = containerKind
    objectRegistry.register(this)
    const create = (): CBlockContainer => new CBlockContainer(this)
    // A part with a given `id` gets its content when it is read.
    this.content = id === undefined ? create() : objectRegistry.withoutRegistration(create)
  }

  get kind(): 'header' | 'footer' {
    return this.containerKind
  }

  get document(): SectionsDocument | undefined {
    return this.manager?.document
  }

  pageOfColumn(column: number): number {
    return Math.max(this.currentPage, 0) + column
  }

  onContentChanged(): void {
    this.laidOutIn = undefined
    this.manager?.onPartChanged(this)
  }

  onElementsMoved(): void {
    this.document?.forgetOtherTexts()
  }

  /** Returns a new part with the same text. */
  copy(): CHeaderFooterPart {
    const copy = new CHeaderFooterPart(this.manager, this.kind)
    copy.claimContent(copyContainer(this.content, { withReviewInfo: true }, copy))
    return copy
  }

  writeRecord(stream: MemoryStream): void {
    stream.writeBool(this.containerKind === 'header')
    objectRegistry.writeReference(stream, this.content)
  }

  readRecord(stream: BinaryStreamReader): void {
    this.containerKind = stream.readBool() ? 'header' : 'footer'
    const content = objectRegistry.readReference(stream)
    if (content instanceof CBlockContainer) this.claimContent(content)
  }

  claimContent(content: CBlockContainer): void {
    this.content = content
    content.owner = this
    this.laidOutIn = undefined
  }
}

registerObjectClass(SectionDFH.HeaderFooter, id => new CHeaderFooterPart(undefined, 'header', id))
