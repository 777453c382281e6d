import {
  c_oZylFileType,
  fileTypeOfExtension,
  type FileType,
} from '../../../../../engine/common/editor/document-io/file-types'
import type { DocumentKind } from '../../../../../engine/common/editor/document-io/format-of-bytes'

const T = c_oZylFileType

/** What each application's documents can be saved as; the first type serves when another one is asked for. */
const downloadTypes: Readonly<Record<DocumentKind, readonly [FileType, ...FileType[]]>> = {
  word: [T.DOCX, T.ODT, T.RTF, T.TXT, T.PDF, T.PDFA, T.DOTX, T.OTT, T.HTML, T.EPUB],
  cell: [T.XLSX, T.ODS, T.CSV, T.PDF, T.PDFA, T.XLTX, T.OTS, T.XLSM, T.XLSB, T.PNG, T.JPG],
  slide: [T.PPTX, T.ODP, T.PDF, T.PDFA, T.POTX, T.OTP, T.PPTM, T.PNG, T.JPG],
  pdf: [T.PDF],
}

/** The type that the host asks for, which may be anything. */
export function downloadType(kind: DocumentKind, format: unknown): FileType {
  const types = downloadTypes[kind]
  const asked = typeof format === 'string' ? fileTypeOfExtension(format) : undefined
  return asked !== undefined && types.includes(asked) ? asked : types[0]
}

/** Gives the written file to the user, who finds it among his downloads. */
export function saveFile(address: string, name: string): void {
  const link = document.createElement('a')
  link.href = address
  link.download = name
  link.click()
}
