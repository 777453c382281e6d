/** What the protection of sheets and workbook leaves the user to do. */
import { type CommandMethods, registerCommands } from '../../common/editor/command-table'
import { type ProtectionKind, protectionKinds } from '../model/protection/sheet-protection-info'
import type { Workbook } from '../model/workbook'
import { SpreadsheetEditor } from './spreadsheet-editor'

type Capitalized<Kind extends ProtectionKind> = `zyl_get${Capitalize<Kind>}`

/** True for what the protection forbids: `zyl_getFormatCells()`, `zyl_getSort()` and so on. */
type SheetProtectionOptions = { readonly [Kind in ProtectionKind as Capitalized<Kind>]: () => boolean }

/** Sheets may not be added, removed, renamed, moved, hidden or shown. */
export function isStructureProtected(workbook: Workbook): boolean {
  return workbook.protection?.lockStructure ?? false
}

const protectionQueries = {
  /** The sheet that is shown, unless another one is named. */
  zyl_isProtectedSheet(editor: SpreadsheetEditor, index?: number): boolean {
    const { workbook } = editor
    return workbook.sheets[index ?? workbook.activeSheetIndex]?.isForbidden() ?? false
  },

  /** Undefined for a sheet without protection. */
  zyl_getProtectedSheet(editor: SpreadsheetEditor, index?: number): SheetProtectionOptions | undefined {
    const { workbook } = editor
    const sheet = workbook.sheets[index ?? workbook.activeSheetIndex]
    if (!sheet?.isForbidden()) return undefined
    const getters = protectionKinds.map(kind => {
      return [`zyl_get${kind.charAt(0).toUpperCase()}${kind.slice(1)}`, () => sheet.isForbidden(kind)] as const
    })
    return Object.fromEntries(getters) as SheetProtectionOptions
  },

  zyl_isProtectedWorkbook: (editor: SpreadsheetEditor): boolean => isStructureProtected(editor.workbook),
}

registerCommands(SpreadsheetEditor, 'none', protectionQueries)

declare module './spreadsheet-editor' {
  interface SpreadsheetEditor extends CommandMethods<typeof protectionQueries> {}
}
