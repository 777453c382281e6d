/** Saves the workbook in other formats. */
import {
  c_oZylFileType,
  extensionOfFileType,
  type FileType,
} from '../../../../../../engine/common/editor/document-io/file-types'
import { zyl_CDownloadOptions } from '../../../../../../engine/common/editor/document-io/write-document'
import type { CsvOptions } from '../../../../../../engine/cell/editor/file-queries'
import type { ApplicationServices } from '../../../../common/mobile/services/application-services'
import { DOWNLOAD_MODE } from '../../../../common/mobile/view/encoding-dialog'
import { spreadsheetOf } from '../../controller/spreadsheet'

declare module '../../../../common/mobile/services/contracts' {
  interface NotificationArguments {
    /** Triggered before a plain text file is written, to ask the user for its encoding and delimiter. */
    openEncoding: [kind: number, choices: CsvOptions, mode: number, options: zyl_CDownloadOptions]
  }
}

/** Value of `kind` in `openEncoding` for a CSV file. */
const CSV = 0

export function downloadName(type: FileType): string {
  return extensionOfFileType(type).toUpperCase()
}

/** Saves the workbook in another format. The user must confirm CSV, because it keeps little of a workbook. */
export async function onSaveFormat(services: ApplicationServices, format: FileType | undefined): Promise<void> {
  const { mainPanels, dialogs, translation, notifications } = services
  const editor = spreadsheetOf(services)
  if (!format || !editor) return
  mainPanels.closeOptions('settings')
  const options = new zyl_CDownloadOptions(format)
  if (format !== c_oZylFileType.CSV) return editor.zyl_DownloadAs(options)
  const text = (name: string) => translation.t(`View.Settings.${name}`)
  const answer = await dialogs.ask({
    title: text('notcriticalErrorTitle'),
    text: text('warnDownloadCsv'),
    answers: [{ text: text('textCancel') }, { text: text('textOk'), isBold: true }],
  })
  if (answer === 1) notifications.trigger('openEncoding', CSV, editor.zyl_getAdvancedOptions(), DOWNLOAD_MODE, options)
}
