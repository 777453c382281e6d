/** What belongs to the workbook as a whole. */
import { CalculationSettings } from '../../../cell/model/calculation-settings'
import { AbsoluteEdge, CellRectangle } from '../../../cell/model/cell-rectangle'
import { BookProtectionInfo } from '../../../cell/model/protection/book-protection-info'
import { FileSharingInfo } from '../../../cell/model/protection/file-sharing-info'
import type { Workbook } from '../../../cell/model/workbook'
import { WorkbookProperties } from '../../../cell/model/workbook-properties'
import type { Worksheet } from '../../../cell/model/worksheet'
import { storedXmlMap } from '../../../cell/model/xml-map'
import { sheetPrefixText } from '../../../cell/formula/reference-parser'
import { CDocAppProps, CDocCoreFields } from '../../drawing/format/document-properties'
import { propertyList, recordList, recordsOf } from '../../base/records/forms'
import { bool, int32, record, string } from '../../base/records/records'
import { workbookRecords } from './record-kinds'
import {
  appPropsNumbers,
  calcPrNumbers,
  corePropsNumbers,
  definedNameNumbers,
  fileSharingNumbers,
  listEntry,
  workbookPrNumbers,
  workbookProtectionNumbers,
  WorkbookRecord,
  workbookViewNumbers,
} from './record-numbers'
import { takeFields } from './stored-fields'

class StoredProperties extends record({ date1904: bool, ...WorkbookProperties.rows }) {}
const workbookPr = propertyList(StoredProperties, workbookPrNumbers)

workbookRecords.register(WorkbookRecord.WorkbookPr, {
  isCopied: true,
  write({ properties, uses1904 }, { stream }) {
    const stored = takeFields(StoredProperties, properties)
    stored.date1904 = uses1904
    workbookPr.write(stream, stored)
  },
  read(workbook, { stream }) {
    const stored = workbookPr.read(stream)
    workbook.uses1904 = stored.date1904 ?? false
    workbook.properties = takeFields(WorkbookProperties, stored).share()
  },
})

const calcPr = recordList(CalculationSettings, calcPrNumbers)

workbookRecords.register(WorkbookRecord.CalcPr, {
  write({ calculationSettings }, { stream }) {
    // Which program has calculated last is not for this one to say.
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
  read(workbook, context) {
    const { activeSheet = 0 } = workbookView.read(context.stream)
    context.whenSheetsAreRead(() => (workbook.activeSheetIndex = activeSheet))
  },
})

const protection = propertyList(BookProtectionInfo, workbookProtectionNumbers)

workbookRecords.register(WorkbookRecord.WorkbookProtection, {
  write(workbook, { stream }) {
    if (workbook.protection) protection.write(stream, workbook.protection)
  },
  read(workbook, { stream }) {
    workbook.protection = protection.read(stream).share()
  },
})

const fileSharing = propertyList(FileSharingInfo, fileSharingNumbers)

workbookRecords.register(WorkbookRecord.FileSharing, {
  write(workbook, { stream }) {
    if (workbook.fileSharing) fileSharing.write(stream, workbook.fileSharing)
  },
  read(workbook, { stream }) {
    workbook.fileSharing = fileSharing.read(stream).share()
  },
})

const xmlMaps = recordsOf(listEntry, storedXmlMap)

workbookRecords.register(WorkbookRecord.XmlMaps, {
  write(workbook, { stream }) {
    xmlMaps.write(stream, workbook.xmlMaps)
  },
  read(workbook, { stream }) {
    workbook.xmlMaps = xmlMaps.read(stream) ?? []
  },
})

const coreProps = recordList(CDocCoreFields, corePropsNumbers)

workbookRecords.register(WorkbookRecord.CoreProps, {
  write(workbook, { stream }) {
    coreProps.write(stream, workbook.coreProps.props)
  },
  read(workbook, { stream }) {
    workbook.coreProps.props = coreProps.read(stream).share()
  },
})

const appProps = propertyList(CDocAppProps, appPropsNumbers)

workbookRecords.register(WorkbookRecord.AppProps, {
  write(workbook, { stream }) {
    appProps.write(stream, workbook.appProps)
  },
  read(workbook, { stream }) {
    workbook.appProps = appProps.read(stream).share()
  },
})

// Names

/** `localSheetId`: the place of the sheet that has the name, from 0. */
class StoredName extends record({ name: string, reference: string, localSheetId: int32, hidden: bool }) {}
const definedNames = recordsOf(listEntry, recordList(StoredName, definedNameNumbers))

const builtInPrefix = '_xlnm.'
/** Names with a meaning of their own, which files mark by the prefix when a sheet has them. */
const printNames = new Set(['PRINT_AREA', 'PRINT_TITLES'])
const filterName = '_FilterDatabase'
const isFilterName = (name: string): boolean => name === filterName || name === builtInPrefix + filterName

function describeNames(workbook: Workbook, sheets: readonly Worksheet[]): StoredName[] {
  const stored: StoredName[] = []
  const withFilterName = new Set<Worksheet>()
  for (const { name, sheetId, isTable, isHidden, formula } of workbook.dependencyGraph.names.all()) {
    const sheet = sheets.find(({ id }) => id === sheetId)
    if (isTable || (sheetId !== undefined && !sheet)) continue
    const ref = sheet && isFilterName(name) ? sheet.autoFilter?.ref : undefined
    if (sheet && isFilterName(name)) withFilterName.add(sheet)
    stored.push(
      new StoredName({
        name: sheet && printNames.has(name.toUpperCase()) ? builtInPrefix + name : name,
        reference: sheet && ref ? absoluteReference(sheet, ref) : formula.getText('file'),
        localSheetId: sheet && sheets.indexOf(sheet),
        hidden: isHidden || undefined,
      }),
    )
  }
  for (const sheet of sheets) {
    const ref = sheet.autoFilter?.ref
    if (!ref || withFilterName.has(sheet)) continue
    const reference = absoluteReference(sheet, ref)
    stored.push(
      new StoredName({
        name: builtInPrefix + filterName,
        reference,
        localSheetId: sheets.indexOf(sheet),
        hidden: true,
      }),
    )
  }
  return stored.sort((one, other) => {
    const difference = (one.localSheetId ?? -1) - (other.localSheetId ?? -1)
    return difference || ((one.name ?? '') < (other.name ?? '') ? -1 : 1)
  })
}

function absoluteReference({ name }: Worksheet, { c1, r1, c2, r2 }: CellRectangle): string {
  const { C1, R1, C2, R2 } = AbsoluteEdge
  const prefix = sheetPrefixText({ book: undefined, first: name, last: name })
  return prefix + new CellRectangle(c1, r1, c2, r2, C1 + R1 + C2 + R2).toA1()
}

workbookRecords.register(WorkbookRecord.DefinedNames, {
  isCopied: true,
  write(workbook, { stream, sheets }) {
    definedNames.write(stream, describeNames(workbook, sheets))
  },
  read(workbook, context) {
    const stored = definedNames.read(context.stream) ?? []
    context.whenSheetsAreRead(() => {
      for (const { name, reference = '', localSheetId, hidden: isHidden } of stored) {
        const sheet = localSheetId === undefined ? undefined : workbook.sheets[localSheetId]
        if (!name || (localSheetId !== undefined && !sheet)) continue
        const plain = name.startsWith(builtInPrefix) ? name.slice(builtInPrefix.length) : name
        workbook.dependencyGraph.names.load({
          name: sheet && printNames.has(plain.toUpperCase()) ? plain : name,
          reference,
          sheetId: sheet?.id,
          isHidden,
          isTable: false,
        })
      }
    })
  },
})

// Macros and custom functions, which are kept as texts

workbookRecords.register(WorkbookRecord.Macros, {
  write({ macros, customFunctions }, { stream }) {
    const text = joinMacros(macros, customFunctions.text)
    if (text !== undefined) stream.writeStringBytes(text)
  },
  read(workbook, { stream, purpose }) {
    if (purpose !== 'document') return
    const text = stream.readStringBytes(stream.left)
    const { customFunctions, ...macros } = parseObject(text) ?? {}
    workbook.customFunctions.text = customFunctions === undefined ? undefined : JSON.stringify(customFunctions)
    workbook.macros = parseObject(text) ? JSON.stringify(macros) : text
  },
})

/** Undefined for a text that is no JSON object. */
function parseObject(text: string): { readonly customFunctions?: unknown } | undefined {
  try {
    const parsed: unknown = JSON.parse(text)
    return typeof parsed === 'object' && parsed !== null && !Array.isArray(parsed) ? parsed : undefined
  } catch {
    return undefined
  }
}

function joinMacros(macros: string | undefined, functions: string | undefined): string | undefined {
  if (functions === undefined) return macros
  const rest = parseObject(macros ?? '{}')
  return rest ? JSON.stringify({ ...rest, customFunctions: JSON.parse(functions) }) : macros
}
