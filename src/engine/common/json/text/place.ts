import type { PlainObject } from '../../base/records/records'
import type { CBlockContainer } from '../../../word/blocks/block-container'
import type { BlockElement } from '../../../word/text/block-element'
import type { WrittenMarks } from './marks'
import type { ReadMarks } from './read-marks'

/** The content that a paragraph or a table is written in. Texts hold texts: what these need is handed down. */
export interface WritePlace {
  /** Only what is whole in the content is written. */
  readonly marks: WrittenMarks
  /** The whole document is written, with its sections. */
  readonly isWhole: boolean
  /** Blocks that belong to the same content, such as those of a cell. */
  writeBlocks(elements: readonly BlockElement[]): readonly PlainObject[]
  /** A content of its own, such as that of a note. */
  writeText(elements: readonly BlockElement[]): readonly PlainObject[]
}

/** The same while it is read. */
export interface ReadPlace {
  readonly marks: ReadMarks
  /** What is being filled. */
  readonly container: CBlockContainer
  /** Fills a container that belongs to the same content. */
  readBlocks(plain: unknown, container: CBlockContainer): void
  /** Fills one with a content of its own. */
  readText(plain: unknown, container: CBlockContainer): void
}
