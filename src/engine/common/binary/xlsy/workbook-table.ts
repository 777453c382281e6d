/** Records of settings that belong to the whole workbook. */
import { CalculationSettings } from '../../../cell/model/calculation-settings'
import { BookProtectionInfo } from '../../../cell/model/protection/book-protection-info'
import { FileSharingInfo } from '../../../cell/model/protection/file-sharing-info'
import { WorkbookProperties } from '../../../cell/model/book/workbook-properties'
import { storedXmlMap } from '../../../cell/model/xml-map'
import { CDocAppProps, CDocCoreFields } from '../../drawing/format/document-properties'
import { propertyList, recordList, recordsOf } from '../../base/records/forms'
import { bool, int32, record, uint32 } from '../../base/records/records'
import { storedField, storedListField, workbookRecords } from './record-kinds'
import {
  appPropsNumbers,
  calcPrNumbers,
  corePropsNumbers,
  fileSharingNumbers,
  listEntry,
  workbookPrNumbers,
  workbookProtectionNumbers,
  WorkbookRecord,
  workbookViewNumbers,
} from './record-numbers'
import { numbered, copyFields } from '../stored-fields'

/**
 * The date system is a field of the workbook itself, `uses1904`, but is stored in the same record
 * as the other properties. This class adds it to their rows for storage only.
 */
class StoredProperties extends record({ date1904: bool, ...WorkbookProperties.rows }) {}
const workbookPr = propertyList(StoredProperties, workbookPrNumbers)

workbookRecords.register(WorkbookRecord.WorkbookPr, {
  isCopied: true,
  write({ properties, uses1904 }, { stream }) {
    const stored = copyFields(StoredProperties, properties)
    stored.date1904 = uses1904
    workbookPr.write(stream, stored)
  },
  read(workbook, { stream }) {
    const stored = workbookPr.read(stream)
    // A record without the flag means the 1904 date system is off, so the workbook ends up with a
    // definite boolean.
    workbook.uses1904 = stored.date1904 ?? false
    workbook.properties = copyFields(WorkbookProperties, stored).share()
  },
})

const calcPr = recordList(CalculationSettings, calcPrNumbers)

workbookRecords.register(WorkbookRecord.CalcPr, {
  write({ calculationSettings }, { stream }) {
    // `calcId` names the program that last calculated the workbook, so it must not be kept.
    calcPr.write(stream, Object.assign(calculationSettings.copy(), { calcId: undefined }))
  },
  read(workbook, { stream }) {
    workbook.calculationSettings = workbook.calculationSettings.copy().merge(calcPr.read(stream))
  },
})

class StoredWorkbookView extends record({ activeSheet: int32 }) {}
const workbookView = recordList(StoredWorkbookView, workbookViewNumbers)

workbookRecords.register(WorkbookRecord.WorkbookView, {
  write({ activeSheetIndex: activeSheet }, { stream }) {
    workbookView.write(stream, new StoredWorkbookView({ activeSheet }))
  },
  // The index is read now but applied only after the sheets are read, because it refers to a
  // position among sheets that this record can't count on yet. Without a stored index the first
  // sheet, 0, becomes active.
  read(workbook, context) {
    const { activeSheet = 0 } = workbookView.read(context.stream)
    context.whenSheetsAreRead(() => (workbook.activeSheetIndex = activeSheet))
  },
})

/**
 * The spin count gets an explicit unsigned kind. In a signed 32-bit field, a count from 2147483648
 * up would come back negative.
 */
const protection = propertyList(BookProtectionInfo, numbered(workbookProtectionNumbers, { workbookSpinCount: uint32 }))

workbookRecords.register(WorkbookRecord.WorkbookProtection, storedField('protection', protection))

const fileSharing = propertyList(FileSharingInfo, numbered(fileSharingNumbers, { spinCount: uint32 }))

workbookRecords.register(WorkbookRecord.FileSharing, storedField('fileSharing', fileSharing))

const xmlMaps = recordsOf(listEntry, storedXmlMap)

workbookRecords.register(WorkbookRecord.XmlMaps, storedListField('xmlMaps', xmlMaps))

const coreProps = recordList(CDocCoreFields, corePropsNumbers)

workbookRecords.register(WorkbookRecord.CoreProps, {
  isCopied: true,
  // The values come from the save context and not from the workbook, whose own `coreProps` stay as
  // they are during a save. A caller that passes no `properties`, as the tests do, gets a record
  // without fields.
  write(_workbook, { stream, properties }) {
    if (properties) coreProps.write(stream, properties)
  },
  // Replaces the properties as a whole, so nothing from before the read is mixed with the stored
  // fields.
  read(workbook, { stream }) {
    workbook.coreProps.props = coreProps.read(stream).share()
  },
})

const appProps = propertyList(CDocAppProps, appPropsNumbers)

workbookRecords.register(WorkbookRecord.AppProps, storedField('appProps', appProps))
