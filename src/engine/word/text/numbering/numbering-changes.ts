import { recordedFields, recordedValue } from '../../../common/base/records/recorded-fields'
import { nested } from '../../../common/base/records/records'
import { propsPlace } from '../../../common/drawing/format/format-object-base'
import { isLevel, levelIndexes } from '../props/levels'
import { listRef } from '../props/list-ref'
import { styleFields } from '../styles/style-changes'
import type { CStyleCollection } from '../styles/style-collection'
import type { WordStyle } from '../styles/word-style'
import { CListDefinition, CListDefinitionProps } from './list-definition'
import { CLevelOverride, CListInstance, CListInstanceProps } from './list-instance'
import { CListLevel, completeLevel } from './list-level'
import { NumberingDFH } from './numbering-dfh'
import type { CNumberingTable } from './numbering-table'

/** The recorded setters of a definition, but for its levels. */
export const definitionFields = recordedFields(
  CListDefinitionProps,
  propsPlace((definition: CListDefinition) => definition.collection?.onChange()),
  {
    StyleLink: NumberingDFH.DefinitionStyleLink,
    NumStyleLink: NumberingDFH.DefinitionNumStyleLink,
    Kind: NumberingDFH.DefinitionKind,
  },
)

/** The recorded setters of a list. */
export const instanceFields = recordedFields(
  CListInstanceProps,
  propsPlace((list: CListInstance) => list.collection?.onChange()),
  {
    Definition: NumberingDFH.InstanceDefinition,
    Overrides: NumberingDFH.InstanceOverrides,
  },
)

/** Each level changes on its own: two users can work on one definition. */
const definitionLevels = levelIndexes.map(index =>
  recordedValue(NumberingDFH.DefinitionLevel + index, nested(CListLevel), {
    get: (definition: CListDefinition): Readonly<CListLevel> => definition.getLevel(index),
    put(definition, level) {
      const props = definition.props.copy()
      props.Levels = levelIndexes.map(other => (other === index ? level : definition.getLevel(other)))
      definition.props = props.share()
    },
    after: ({ collection }) => collection?.onChange(),
  }),
)

export function setDefinitionLevel(definition: CListDefinition, index: number, level: Readonly<CListLevel>): void {
  definitionLevels[index]?.set(definition, completeLevel(level))
}

/** Changes the list's own level where it has one, else that of its definition. */
export function setListLevel(list: CListInstance, index: number, level: Readonly<CListLevel>): void {
  if (list.getOverride(index)?.Level) overrideLevel(list, index, { Level: level })
  else if (list.definition) setDefinitionLevel(list.definition, index, level)
}

/** Gives the list a level or a first number of its own. What is undefined comes from the definition again. */
export function overrideLevel(
  list: CListInstance,
  index: number,
  given: { readonly Level?: Readonly<CListLevel> | undefined; readonly Start?: number | undefined },
): void {
  if (!isLevel(index)) return
  const changed = list.getOverride(index)?.copy() ?? new CLevelOverride({ Index: index })
  Object.assign(changed, given, given.Level && { Level: completeLevel(given.Level) })
  const kept = changed.Level !== undefined || changed.Start !== undefined ? [changed] : []
  instanceFields.Overrides.set(
    list,
    levelIndexes.flatMap(other => (other === index ? kept : (list.getOverride(other) ?? []))),
  )
}

/** Paragraphs of the style stand in the list at this level from now on. Without a style, the level belongs to none. */
export function bindStyleToLevel(
  list: CListInstance,
  index: number,
  styleId: string | undefined,
  styles: CStyleCollection,
): void {
  if (!isLevel(index)) return
  const style = styles.get(styleId)
  const before = styles.get(list.getLevel(index).PStyle)
  const isHere = (bound: WordStyle) => bound.props.ParaPr.NumPr?.isEqual(listRef(list.id, index))
  if (before && before !== style && isHere(before)) setListOfStyle(before, undefined)
  if (style && !isHere(style)) {
    leaveLevel(style, list.collection)
    setListOfStyle(style, listRef(list.id, index))
  }
  setStyleOfLevel(list, index, style?.id)
}

/** The level that brings the style now shall name it no more. */
function leaveLevel({ id, props }: WordStyle, table: CNumberingTable | undefined): void {
  const { NumPr: reference } = props.ParaPr
  const list = table?.findList(reference)
  const { Lvl: index = 0 } = reference ?? {}
  if (list?.getLevel(index).PStyle === id) setStyleOfLevel(list, index, undefined)
}

function setStyleOfLevel(list: CListInstance, index: number, styleId: string | undefined): void {
  const level = list.getLevel(index).copy()
  level.PStyle = styleId
  setListLevel(list, index, level)
}

function setListOfStyle(style: WordStyle, reference: ReturnType<typeof listRef> | undefined): void {
  const props = style.props.ParaPr.copy()
  props.NumPr = reference
  styleFields.ParaPr.set(style, props)
}
