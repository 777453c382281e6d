/** What the workbook can be saved as, and the choices for tables of plain text. */
import type { FileType } from '../../common/editor/document-io/file-types'
import { textEncodings } from '../../common/editor/document-io/text-encodings'
import { writtenFileTypes } from '../../common/editor/document-io/document-codecs'
import { type CommandMethods, registerCommands } from '../../common/editor/command-table'
import { SpreadsheetEditor } from './spreadsheet-editor'

const csvDelimiters = [',', ';', '\t', ':', ' '] as const

/** The choices for plain text. */
export const c_oZylAdvancedOptionsID = { CSV: 0, TXT: 1 } as const

export interface CsvOptions {
  /** Numbers of code pages. */
  readonly encodings: readonly number[]
  readonly delimiters: readonly string[]
}

const fileQueries = {
  zyl_getAdvancedOptions: (_editor: SpreadsheetEditor): CsvOptions => ({
    encodings: textEncodings.map(({ codePage }) => codePage),
    delimiters: csvDelimiters,
  }),

  /** What the workbook can be saved as. */
  zyl_getDownloadTypes: (): readonly FileType[] => writtenFileTypes(),
}

registerCommands(SpreadsheetEditor, 'none', fileQueries)

declare module './spreadsheet-editor' {
  interface SpreadsheetEditor extends CommandMethods<typeof fileQueries> {}
}
