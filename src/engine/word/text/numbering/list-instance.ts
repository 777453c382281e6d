import { registerObjectClass } from '../../../common/base/history/zyl-dfh'
import { int32, list, nested, record, string } from '../../../common/base/records/records'
import { CFormatObjectBase } from '../../../common/drawing/format/format-object-base'
import type { CollectedObject } from '../object-collection'
import { levelIndex } from '../props/levels'
import type { CListDefinition } from './list-definition'
import { CListLevel, defaultLevel } from './list-level'
import { NumberingDFH } from './numbering-dfh'
import type { CNumberingTable } from './numbering-table'

/** Properties of a list that differ from its definition at one level. */
export class CLevelOverride extends record({
  Index: levelIndex,
  Level: nested(CListLevel),
  /** First number of the list at this level. */
  Start: int32,
}) {}

export class CListInstanceProps extends record({
  /** Id of the list definition. */
  Definition: string,
  /** Overrides of single levels, at most one for each level. */
  Overrides: list(nested(CLevelOverride)).default([]),
}) {}

/** A list, to which paragraphs refer by its id. Changed by `instanceFields` and `setListLevel`. */
export class CListInstance extends CFormatObjectBase<CListInstanceProps> implements CollectedObject {
  readonly classNumber = NumberingDFH.Instance
  collection: CNumberingTable | undefined

  constructor(props = new CListInstanceProps(), id?: string) {
    super(props, id)
  }

  /** The definition whose levels are used. A numbering style can lead from the list's own definition to another one. */
  get definition(): CListDefinition | undefined {
    return this.collection?.findDefinition(this.props.Definition)
  }

  /** Returns the level with an index from 0 to 8: the list's own, or else that of its definition. */
  getLevel(index: number): Readonly<CListLevel> {
    return this.getOverride(index)?.Level ?? this.definition?.getLevel(index) ?? defaultLevel
  }

  getOverride(index: number): Readonly<CLevelOverride> | undefined {
    return this.props.Overrides?.find(({ Index }) => Index === index)
  }
}

registerObjectClass(NumberingDFH.Instance, id => new CListInstance(undefined, id))
