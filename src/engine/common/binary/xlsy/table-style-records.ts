/** Records of the custom styles for tables, pivot tables and slicers. */
import { SlicerStyle, TableStyle, TableStyleElement } from '../../../cell/model/tables/table-styles'
import { propertyList, recordList, repeated, type Form } from '../../base/records/forms'
import { list, nested, record, string } from '../../base/records/records'
import type { DifferentialFormats } from './differential-formats'
import {
  slicerElementNumbers,
  slicerStylesNumbers,
  styleElementNumbers,
  tableElementNumbers,
  tableStyleNumbers,
  tableStylesNumbers,
} from './record-numbers'
import { allIn, numbered } from '../stored-fields'

export class StoredTableStyles extends record({
  defaultTableStyle: string,
  defaultPivotStyle: string,
  styles: list(nested(TableStyle)),
}) {}

export function tableStylesForm(dxfs: DifferentialFormats): Form<StoredTableStyles> {
  const element = propertyList(TableStyleElement, numbered(styleElementNumbers, { dxf: dxfs.reference }))
  const style = recordList(TableStyle, { ...tableStyleNumbers, ...allIn(tableElementNumbers, element) })
  return recordList(StoredTableStyles, numbered(tableStylesNumbers, { styles: repeated(style) }))
}

export class StoredSlicerStyles extends record({ defaultStyle: string, styles: list(nested(SlicerStyle)) }) {}

/** Returns the form of slicer styles. `dxfs` is the list of differential formats that only slicer styles use. */
export function slicerStylesForm(dxfs: DifferentialFormats): Form<StoredSlicerStyles> {
  const style = recordList(SlicerStyle, { name: 0, ...allIn(slicerElementNumbers, dxfs.reference) })
  return recordList(StoredSlicerStyles, numbered(slicerStylesNumbers, { styles: repeated(style) }))
}
