/** Metadata that files contain for cells besides their values. Only the mark of dynamic arrays has an effect here. */
import { bool, byte, int32, list, nested, record, string } from '../../common/base/records/records'

/** Type of metadata, and what happens to it when its cells are copied or changed. */
export class MetadataType extends record({
  name: string,
  minSupportedVersion: int32,
  ghostRow: bool,
  ghostCol: bool,
  onEdit: bool,
  onDelete: bool,
  onCopy: bool,
  pasteAll: bool,
  pasteFormulas: bool,
  pasteValues: bool,
  pasteFormats: bool,
  pasteComments: bool,
  pasteDataValidation: bool,
  pasteBorders: bool,
  pasteColWidths: bool,
  pasteNumberFormats: bool,
  onMerge: bool,
  splitFirst: bool,
  splitAll: bool,
  rowColShift: bool,
  clearAll: bool,
  clearFormats: bool,
  clearContents: bool,
  clearComments: bool,
  assign: bool,
  coerce: bool,
  adjust: bool,
  cellMeta: bool,
}) {}

export class MdxTuple extends record({
  memberCount: int32,
  culture: string,
  styleIndex: int32,
  formatIndex: int32,
  backColor: int32,
  foreColor: int32,
  italic: int32,
  bold: bool,
  underline: bool,
  strike: bool,
  members: list(int32),
}) {}

export class MdxSet extends record({ count: int32, nameIndex: int32, sortOrder: byte, members: list(int32) }) {}
export class MdxProperty extends record({ nameIndex: int32, propertyIndex: int32 }) {}
export class MdxKpi extends record({ nameIndex: int32, kpiIndex: int32, property: byte }) {}

/** Data from a data cube. `nameIndex` is an index in the list of texts. */
export class MdxEntry extends record({
  nameIndex: int32,
  functionKind: byte,
  tuple: nested(MdxTuple),
  set: nested(MdxSet),
  memberProperty: nested(MdxProperty),
  kpi: nested(MdxKpi),
}) {}

/**
 * Reference to metadata. `type` is a position in the list of types, from 1. `value` is an index in the list for that
 * type.
 */
export class MetadataReference extends record({ type: int32, value: int32 }) {}
export class MetadataBlock extends record({ references: list(nested(MetadataReference)) }) {}

export class DynamicArrayProperties extends record({ isDynamic: bool, isCollapsed: bool }) {}
export class FutureBlock extends record({ dynamicArray: nested(DynamicArrayProperties), richValue: int32 }) {}
/** `name` is that of the metadata type. */
export class FutureMetadata extends record({ name: string, blocks: list(nested(FutureBlock)) }) {}

export class WorkbookMetadata extends record({
  types: list(nested(MetadataType)),
  strings: list(string),
  mdx: list(nested(MdxEntry)),
  cells: list(nested(MetadataBlock)),
  values: list(nested(MetadataBlock)),
  future: list(nested(FutureMetadata)),
}) {
  /**
   * Returns the numbers of the cell blocks that mark dynamic arrays, from 1. A dynamic array is a formula whose result
   * fills as many cells as it needs.
   */
  findDynamicArrays(): number[] {
    const { types = [], cells = [], future = [] } = this
    const isDynamic = ({ type = 0, value = -1 }: Readonly<MetadataReference>): boolean => {
      const name = types[type - 1]?.name
      const block = future.find(each => each.name !== undefined && each.name === name)?.blocks?.[value]
      return block?.dynamicArray?.isDynamic ?? false
    }
    return cells.flatMap(({ references = [] }, i) => (references.some(isDynamic) ? i + 1 : []))
  }

  /** Returns a copy with an additional cell block that marks a dynamic array. */
  withDynamicArray(): WorkbookMetadata {
    const { types = [], cells = [], future = [] } = this
    const { name } = dynamicArrayType
    const known = types.findIndex(type => type.name === name)
    const type = known < 0 ? types.length + 1 : known + 1
    const blocks = future.find(each => each.name === name)?.blocks ?? []
    const block = new FutureBlock({ dynamicArray: new DynamicArrayProperties({ isDynamic: true, isCollapsed: false }) })
    const reference = new MetadataReference({ type, value: blocks.length })
    return Object.assign(this.copy(), {
      types: known < 0 ? [...types, dynamicArrayType] : types,
      cells: [...cells, new MetadataBlock({ references: [reference] })],
      future: [...future.filter(each => each.name !== name), new FutureMetadata({ name, blocks: [...blocks, block] })],
    })
  }
}

/** Metadata type of dynamic arrays, as other programs write it. */
const dynamicArrayType = new MetadataType({
  name: 'XLDAPR',
  minSupportedVersion: 120_000,
  onCopy: true,
  pasteAll: true,
  pasteValues: true,
  onMerge: true,
  splitFirst: true,
  rowColShift: true,
  clearFormats: true,
  clearComments: true,
  assign: true,
  coerce: true,
  cellMeta: true,
}).share()
