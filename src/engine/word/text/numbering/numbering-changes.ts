import { ofClass } from '../../../common/base/history/zyl-dfh'
import { recordedFields, recordedValue } from '../../../common/base/records/recorded-fields'
import { nested } from '../../../common/base/records/records'
import { propsAccessor } from '../../../common/drawing/format/format-object-base'
import { isLevel, levelIndexes } from '../props/levels'
import { CListDefinition, CListDefinitionProps } from './list-definition'
import { CLevelOverride, CListInstance, CListInstanceProps } from './list-instance'
import { CListLevel, completeLevel } from './list-level'
import { NumberingDFH } from './numbering-dfh'

/** Recorded setters for the fields of a definition, except its levels. */
export const definitionFields = recordedFields(
  CListDefinitionProps,
  propsAccessor((definition: CListDefinition) => definition.collection?.onItemChanged(definition)),
  {
    StyleLink: NumberingDFH.DefinitionStyleLink,
    NumStyleLink: NumberingDFH.DefinitionNumStyleLink,
    Kind: NumberingDFH.DefinitionKind,
  },
)

/** Recorded setters for the fields of a list. */
export const instanceFields = recordedFields(
  CListInstanceProps,
  propsAccessor((list: CListInstance) => list.collection?.onItemChanged(list)),
  {
    Definition: NumberingDFH.InstanceDefinition,
    Overrides: NumberingDFH.InstanceOverrides,
  },
)

/** Recorded setters for single levels. Each level changes on its own, because two users can work on one definition. */
const definitionLevels = levelIndexes.map(index =>
  recordedValue(NumberingDFH.DefinitionLevel + index, nested(CListLevel), {
    isTarget: ofClass(NumberingDFH.Definition),
    get: (definition: CListDefinition): Readonly<CListLevel> => definition.getLevel(index),
    put(definition, level) {
      const props = definition.props.copy()
      props.Levels = levelIndexes.map(other => (other === index ? level : definition.getLevel(other)))
      definition.props = props.share()
    },
    after: definition => definition.collection?.onItemChanged(definition),
  }),
)

function setDefinitionLevel(definition: CListDefinition, index: number, level: Readonly<CListLevel>): void {
  definitionLevels[index]?.set(definition, completeLevel(level))
}

/** Changes the list's own level, or that of its definition if the list has none. */
export function setListLevel(list: CListInstance, index: number, level: Readonly<CListLevel>): void {
  if (list.getOverride(index)?.Level) overrideLevel(list, index, { Level: level })
  else if (list.definition) setDefinitionLevel(list.definition, index, level)
}

/**
 * Sets a level or a first number that only this list has. If a value is undefined, that of the definition is used
 * again. A value that is left out stays as it is.
 */
export function overrideLevel(
  list: CListInstance,
  index: number,
  values: { readonly Level?: Readonly<CListLevel> | undefined; readonly Start?: number | undefined },
): void {
  if (!isLevel(index)) return
  const changed = list.getOverride(index)?.copy() ?? new CLevelOverride({ Index: index })
  Object.assign(changed, values, values.Level && { Level: completeLevel(values.Level) })
  const overrides = changed.Level !== undefined || changed.Start !== undefined ? [changed] : []
  instanceFields.Overrides.set(
    list,
    levelIndexes.flatMap(other => (other === index ? overrides : (list.getOverride(other) ?? []))),
  )
}
