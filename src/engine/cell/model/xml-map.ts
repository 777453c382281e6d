import { attributeBlock } from '../../common/base/records/forms'
import { bool, nested, record, string, uint32 } from '../../common/base/records/records'

/** Data source of an XML map. */
class XmlMapDataBinding extends record({
  DataBindingName: string,
  FileBinding: bool,
  ConnectionID: uint32,
  FileBindingName: string,
  DataBindingLoadMode: uint32,
}) {}

/** Mapping of an XML schema to cells. It is kept and written back, but otherwise not used. */
export class XmlMap extends record({
  ID: uint32,
  Name: string,
  RootElement: string,
  SchemaID: string,
  ShowImportExportValidationErrors: bool,
  AutoFit: bool,
  Append: bool,
  PreserveSortAFLayout: bool,
  PreserveFormat: bool,
  DataBinding: nested(XmlMapDataBinding),
}) {}

const storedDataBinding = attributeBlock(XmlMapDataBinding, {
  DataBindingName: 0,
  FileBinding: 1,
  ConnectionID: 2,
  FileBindingName: 3,
  DataBindingLoadMode: 4,
})

/** File format of an XML map. */
export const storedXmlMap = attributeBlock(
  XmlMap,
  {
    ID: 0,
    Name: 1,
    RootElement: 2,
    SchemaID: 3,
    ShowImportExportValidationErrors: 4,
    AutoFit: 5,
    Append: 6,
    PreserveSortAFLayout: 7,
    PreserveFormat: 8,
  },
  { DataBinding: [0, storedDataBinding] },
)
