import { registerObjectClass } from '../../../common/base/history/zyl-dfh'
import { int32, list, nested, record, string } from '../../../common/base/records/records'
import { CFormatObjectBase } from '../../../common/drawing/format/format-object-base'
import type { CollectedObject } from '../object-collection'
import { levelIndex } from '../props/levels'
import type { CListDefinition } from './list-definition'
import { CListLevel, defaultLevel } from './list-level'
import { NumberingDFH } from './numbering-dfh'
import type { CNumberingTable } from './numbering-table'

/** What a list has otherwise than its definition at one level. */
export class CLevelOverride extends record({
  Index: levelIndex,
  Level: nested(CListLevel),
  /** The list's first number here. */
  Start: int32,
}) {}

export class CListInstanceProps extends record({
  /** The id of a list definition. */
  Definition: string,
  /** One for a level at most. */
  Overrides: list(nested(CLevelOverride)).default([]),
}) {}

/** A list, which paragraphs refer to by its id. `instanceFields` and `setListLevel` change it. */
export class CListInstance extends CFormatObjectBase<CListInstanceProps> implements CollectedObject {
  readonly classNumber = NumberingDFH.Instance
  collection: CNumberingTable | undefined

  constructor(given = new CListInstanceProps(), id?: string) {
    super(given, id)
  }

  /** Whose levels hold: a numbering style may lead from the list's own definition to another. */
  get definition(): CListDefinition | undefined {
    return this.collection?.findDefinition(this.props.Definition)
  }

  /** The list's own level, or that of its definition; `index` is 0 to 8. */
  getLevel(index: number): Readonly<CListLevel> {
    return this.getOverride(index)?.Level ?? this.definition?.getLevel(index) ?? defaultLevel
  }

  getOverride(index: number): Readonly<CLevelOverride> | undefined {
    return this.props.Overrides?.find(({ Index }) => Index === index)
  }
}

registerObjectClass(NumberingDFH.Instance, id => new CListInstance(undefined, id))
