import type { CBlockContainer } from '../blocks/block-container'
import type { ContainerDocument } from '../blocks/container-owner'
import type { CSectionProps } from './section-props'

/** What sections, headers, footers and notes ask of the document that they belong to. */
export interface SectionsDocument extends ContainerDocument {
  readonly body: CBlockContainer
  /** The section that the document ends with. */
  readonly lastSection: CSectionProps
  /** Left and right margins change places on every second page. */
  readonly mirrorMargins: boolean
  readonly gutterAtTop: boolean
  /** Pages with even numbers have headers and footers of their own. */
  readonly evenAndOddHeaders: boolean
  /** The section has changed: its pages are laid out again. */
  onSectionChanged(section: CSectionProps): void
}
