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

/** Kinds of list definitions. The names are those used in files. */
export const ListKind = { hybridMultilevel: 0, multilevel: 1, singleLevel: 2 } as const
type ListKind = (typeof ListKind)[keyof typeof ListKind]

export class CListDefinitionProps extends record({
  /** Id of the numbering style that has these levels. */
  StyleLink: string,
  /** Id of a numbering style whose levels are used instead of these. */
  NumStyleLink: string,
  Kind: enumeration(ListKind).default(ListKind.hybridMultilevel),
  /** Levels from the first one on. Missing levels are default levels. */
  Levels: list(nested(CListLevel)).default([]),
}) {}

/**
 * Appearance and counting rules of lists. Lists with the same definition continue each other's numbers. Changed by
 * `definitionFields` and `setListLevel`.
 */
export class CListDefinition extends CFormatObjectBase<CListDefinitionProps> implements CollectedObject {
  readonly classNumber = NumberingDFH.Definition
  readonly lock = new ObjectLock()
  collection: CNumberingTable | undefined

  constructor(props = new CListDefinitionProps(), id?: string) {
    super(withAllLevels(props), id)
    if (!objectRegistry.isLoading) this.lock.acquire(LockType.Mine, trackChanges.userId)
  }

  /** Returns a level by its index, 0 to 8. */
  getLevel(level: number): Readonly<CListLevel> {
    return this.props.Levels?.[level] ?? defaultLevel
  }

  /** Whether all levels have the same appearance and counting rules. `IsLegal` is not compared. */
  isEqual(other: CListDefinition): boolean {
    return levelIndexes.every(level => this.getLevel(level).isEqual(other.getLevel(level)))
  }

  override readRecord(stream: BinaryStreamReader): void {
    super.readRecord(stream)
    this.props = withAllLevels(this.props).share()
  }
}

/** Returns the properties with all nine levels, each with default values for its missing fields. */
function withAllLevels(partialProps: Readonly<CListDefinitionProps>): CListDefinitionProps {
  const props = partialProps.copy()
  props.Levels = levelIndexes.map(level => completeLevel(partialProps.Levels?.[level] ?? defaultLevel))
  return props
}

registerObjectClass(NumberingDFH.Definition, id => new CListDefinition(undefined, id))

/** Returns a text by which list presets are recognised. */
export function listKeyText(definition: CListDefinition): string {
  return levelIndexes.map(level => levelTemplateKey(definition.getLevel(level))).join('')
}
