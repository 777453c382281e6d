/** Commands that list the file types for saving a workbook, and the options for plain text files. */
import type { FileType } from '../../common/editor/document-io/file-types'
import { textEncodings } from '../../common/editor/document-io/text-encodings'
import { writtenFileTypes } from '../../common/editor/document-io/document-codecs'
import { type CommandMethods, registerCommands } from '../../common/editor/command-table'
import { SpreadsheetEditor } from './spreadsheet-editor'

const csvDelimiters = [',', ';', '\t', ':', ' '] as const

/** Types of plain text files that have options. */
export const c_oZylAdvancedOptionsID = { CSV: 0, TXT: 1 } as const

export interface CsvOptions {
  /** Numbers of the code pages. */
  readonly encodings: readonly number[]
  readonly delimiters: readonly string[]
}

const fileQueries = {
  zyl_getAdvancedOptions: (_editor: SpreadsheetEditor): CsvOptions => ({
    encodings: textEncodings.map(({ codePage }) => codePage),
    delimiters: csvDelimiters,
  }),

  /** Returns the file types in which the workbook can be saved. */
  zyl_getDownloadTypes: (): readonly FileType[] => writtenFileTypes(),
}

registerCommands(SpreadsheetEditor, 'none', fileQueries)

declare module './spreadsheet-editor' {
  interface SpreadsheetEditor extends CommandMethods<typeof fileQueries> {}
}
