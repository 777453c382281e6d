import type { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import { LockType, ObjectLock } from '../../../common/base/co-editing/object-lock'
import { registerObjectClass } from '../../../common/base/history/zyl-dfh'
import { objectRegistry } from '../../../common/base/object-registry'
import { enumeration, list, nested, record, string } from '../../../common/base/records/records'
import { CFormatObjectBase } from '../../../common/drawing/format/format-object-base'
import type { CollectedObject } from '../object-collection'
import { levelIndexes } from '../props/levels'
import { trackChanges } from '../props/track-changes-state'
import { CListLevel, completeLevel, defaultLevel, levelTemplateKey } from './list-level'
import { NumberingDFH } from './numbering-dfh'
import type { CNumberingTable } from './numbering-table'

/** How the levels of a list belong together. The names are those of files. */
export const ListKind = { hybridMultilevel: 0, multilevel: 1, singleLevel: 2 } as const
type ListKind = (typeof ListKind)[keyof typeof ListKind]

export class CListDefinitionProps extends record({
  /** The numbering style that has these levels. */
  StyleLink: string,
  /** A numbering style whose levels hold in the place of these. */
  NumStyleLink: string,
  Kind: enumeration(ListKind).default(ListKind.hybridMultilevel),
  /** From the first level on; what is missing is a default level. */
  Levels: list(nested(CListLevel)).default([]),
}) {}

/**
 * What lists look like and how they count. Lists of one definition count on together. `definitionFields` and
 * `setListLevel` change it.
 */
export class CListDefinition extends CFormatObjectBase<CListDefinitionProps> implements CollectedObject {
  readonly classNumber = NumberingDFH.Definition
  readonly lock = new ObjectLock()
  collection: CNumberingTable | undefined

  constructor(given = new CListDefinitionProps(), id?: string) {
    super(withAllLevels(given), id)
    if (!objectRegistry.isLoading) this.lock.take(LockType.Mine, trackChanges.userId)
  }

  /** `level` is 0 to 8. */
  getLevel(level: number): Readonly<CListLevel> {
    return this.props.Levels?.[level] ?? defaultLevel
  }

  /** Both look the same and count the same; `IsLegal` does not matter. */
  isEqual(other: CListDefinition): boolean {
    return levelIndexes.every(level => this.getLevel(level).isEqual(other.getLevel(level)))
  }

  override readRecord(stream: BinaryStreamReader): void {
    super.readRecord(stream)
    this.props = withAllLevels(this.props).share()
  }
}

/** Nine levels, of which each says everything. */
function withAllLevels(given: Readonly<CListDefinitionProps>): CListDefinitionProps {
  const props = given.copy()
  props.Levels = levelIndexes.map(level => completeLevel(given.Levels?.[level] ?? defaultLevel))
  return props
}

registerObjectClass(NumberingDFH.Definition, id => new CListDefinition(undefined, id))

/** By this text, list presets are recognised. */
export function listKeyText(definition: CListDefinition): string {
  return levelIndexes.map(level => levelTemplateKey(definition.getLevel(level))).join('')
}
