import { attributeBlock } from '../../common/base/records/forms'
import { bool, nested, record, string, uint32 } from '../../common/base/records/records'

/** Where the data of an XML map come from. */
class XmlMapDataBinding extends record({
  DataBindingName: string,
  FileBinding: bool,
  ConnectionID: uint32,
  FileBindingName: string,
  DataBindingLoadMode: uint32,
}) {}

/** How an XML schema is mapped onto cells. Kept and written back. */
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

/** The body of the record that files have for a map. */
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
