/*
 * Checks that record properties changed through their recorded setters can be set and cleared,
 * with undoneSteps running the two changes. A table pairs each record type with a fresh holder
 * object and a map of setters, and one parameterised test runs per row. Within a row the test
 * walks the fields declared by the record type and looks up the setter of the same name. The
 * holders are created once, when the module loads, so all fields of a row are tested on the same
 * object.
 */
import { expect, test } from 'vitest'
import { recordWith, undoneSteps } from '../../../../test/random-records'
import type { RecordedField } from '../../common/base/records/recorded-fields'
import type { Field, FieldRecord } from '../../common/base/records/records'
import { CDrawingTheme, CThemeProps, themeFields } from '../../common/drawing/format/theme'
import { CBlockContentControl } from '../controls/block-control'
import { CContentControlSettings, controlFields } from '../controls/control-settings'
import { CSectionProps } from '../sections/section-props'
import { sectionFields } from '../sections/section-changes'
import { CSectionSettings } from '../sections/section-settings'
import { cellFields, rowFields } from '../tables/row-cell-changes'
import { Table } from '../tables/table'
import { CDocTableCell } from '../tables/table-cell'
import { tableFields } from '../tables/table-changes'
import { CDocTableRow } from '../tables/table-row'
import { CListDefinition, CListDefinitionProps } from '../text/numbering/list-definition'
import { CListInstance, CListInstanceProps } from '../text/numbering/list-instance'
import { definitionFields, instanceFields } from '../text/numbering/numbering-changes'
import { CTableCellProps } from '../text/props/cell-props'
import { CTableRowProps } from '../text/props/row-props'
import { CTableProps } from '../text/props/table-props'
import { styleDefaultFields, styleFields } from '../text/styles/style-changes'
import { CStyleCollection } from '../text/styles/style-collection'
import { CStyleDefaults, CWordStyleProps } from '../text/styles/style-props'
import { WordStyle } from '../text/styles/word-style'
import { Document } from './document'
import { DocumentSettings, settingFields } from './document-settings'

/**
 * The holder type of the setters is never, so that setters for unrelated holder classes fit into
 * one list. The price is that they can't be called directly with a holder.
 */
type Recorded = [
  name: string,
  type: { new (): FieldRecord; readonly fields: readonly Field[] },
  holder: object,
  /** Name of the holder's property that contains the record. */
  place: string,
  fields: { readonly [name: string]: RecordedField<never, unknown> },
]

/**
 * In the first row, for example, the setters in styleFields change the CWordStyleProps record in
 * the props of a WordStyle. The name fills the %s in the test title.
 */
const recorded: Recorded[] = [
  ['style', CWordStyleProps, new WordStyle(), 'props', styleFields],
  ['style collection', CStyleDefaults, new CStyleCollection(), 'props', styleDefaultFields],
  ['list definition', CListDefinitionProps, new CListDefinition(), 'props', definitionFields],
  ['list', CListInstanceProps, new CListInstance(), 'props', instanceFields],
  ['theme', CThemeProps, new CDrawingTheme(), 'props', themeFields],
  ['table', CTableProps, new Table(), 'pr', tableFields],
  ['row', CTableRowProps, new CDocTableRow(undefined, 0, []), 'pr', rowFields],
  ['cell', CTableCellProps, new CDocTableCell(), 'pr', cellFields],
  ['section', CSectionSettings, new CSectionProps(), 'settings', sectionFields],
  ['document', DocumentSettings, new Document(), 'settings', settingFields],
  ['content control', CContentControlSettings, new CBlockContentControl(), 'settings', controlFields],
]
test.each(recorded)('properties of a %s can be set, cleared and undone', (_, type, holder, member, fields) => {
  for (const field of type.fields) {
    // The levels of a list definition are changed one by one.
    if (field.name === 'Levels') continue
    // The index signature hides that a name may be missing, hence the explicit undefined. A field
    // that is added to a record type without a setter of the same name fails here.
    const setter: RecordedField<never, unknown> | undefined = fields[field.name]
    if (!setter) throw new Error(`${field.name} has no recorded setter`)
    const sample = recordWith(type, field)
    // Reflect.apply gets around the never type of the holder and keeps the setter as this. The
    // holder comes first, then the value.
    const put = (value: unknown) => Reflect.apply(setter.set, setter, [holder, value])
    // The record is read from the holder by a function, not once in advance, so that a record
    // replaced by a setter is seen too.
    const [set, cleared] = undoneSteps(
      (): FieldRecord => Reflect.get(holder, member),
      [() => put(Reflect.get(sample, field.name)), () => put(undefined)],
    )
    // One of two matches is enough: equality by the rules of the field's kind, or the identical
    // value.
    expect(field.kind.isSame(field.get(set!), field.get(sample), true) || field.get(set!) === field.get(sample)).toBe(
      true,
    )
    expect(field.get(cleared!)).toBeUndefined()
  }
})
