/** Commands that tell what the protection of sheets and of the workbook allows. */
import { type CommandMethods, registerCommands } from '../../common/editor/command-table'
import { type ProtectionKind, protectionKinds } from '../model/protection/sheet-protection-info'
import type { Workbook } from '../model/workbook'
import { SpreadsheetEditor } from './spreadsheet-editor'

type Capitalized<Kind extends ProtectionKind> = `zyl_get${Capitalize<Kind>}`

/** Getters such as `zyl_getFormatCells()` and `zyl_getSort()`, which return true for what the protection forbids. */
type SheetProtectionOptions = { readonly [Kind in ProtectionKind as Capitalized<Kind>]: () => boolean }

/** Whether sheets can't be added, removed, renamed, moved, hidden or shown. */
export function isStructureProtected(workbook: Workbook): boolean {
  return workbook.protection?.lockStructure ?? false
}

const protectionQueries = {
  /** Whether a sheet is protected. Without `index`, this is the active sheet. */
  zyl_isProtectedSheet(editor: SpreadsheetEditor, index?: number): boolean {
    const { workbook } = editor
    return workbook.sheets[index ?? workbook.activeSheetIndex]?.isForbidden() ?? false
  },

  /** Returns what the protection of a sheet forbids, or undefined if the sheet is not protected. */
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
