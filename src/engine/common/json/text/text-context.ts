import type { PlainObject } from '../../base/records/records'
import type { CBlockContainer } from '../../../word/blocks/block-container'
import type { BlockElement } from '../../../word/text/block-element'
import type { WrittenMarks } from './marks'
import type { ReadMarks } from './read-marks'

/** The text in which a paragraph or table is written. Passed on to all nested objects that can contain text. */
export interface WriteContext {
  /** The ranges and fields that are completely inside of the text. Others aren't written. */
  readonly marks: WrittenMarks
  /** Whether the whole document is written, including its sections. */
  readonly isWhole: boolean
  /** Writes blocks that belong to the same text, such as those of a table cell. */
  writeBlocks(elements: readonly BlockElement[]): readonly PlainObject[]
  /** Writes a separate text, such as that of a note. */
  writeText(elements: readonly BlockElement[]): readonly PlainObject[]
}

/** The text for which a paragraph or table is read. */
export interface ReadContext {
  readonly marks: ReadMarks
  /** The container that is being filled. */
  readonly container: CBlockContainer
  /** Fills a container that belongs to the same text, such as a table cell. */
  readBlocks(plain: unknown, container: CBlockContainer): void
  /** Fills a container that has a separate text, such as a note. */
  readText(plain: unknown, container: CBlockContainer): void
}
