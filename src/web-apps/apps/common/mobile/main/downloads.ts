import {
  c_oZylFileType,
  fileTypeOfExtension,
  type FileType,
} from '../../../../../engine/common/editor/document-io/file-types'
import type { DocumentKind } from '../../../../../engine/common/editor/document-io/format-of-bytes'

const T = c_oZylFileType

/**
 * File types in which the documents of each application can be saved. The first one is used if an unsupported type is
 * requested.
 */
const downloadTypes: Readonly<Record<DocumentKind, readonly [FileType, ...FileType[]]>> = {
  word: [T.DOCX, T.ODT, T.RTF, T.TXT, T.PDF, T.PDFA, T.DOTX, T.OTT, T.HTML, T.EPUB],
  cell: [T.XLSX, T.ODS, T.CSV, T.PDF, T.PDFA, T.XLTX, T.OTS, T.XLSM, T.XLSB, T.PNG, T.JPG],
  slide: [T.PPTX, T.ODP, T.PDF, T.PDFA, T.POTX, T.OTP, T.PPTM, T.PNG, T.JPG],
  pdf: [T.PDF],
}

/** Returns the file type for an extension that the host requests, such as "docx". The value may be anything. */
export function downloadType(kind: DocumentKind, format: unknown): FileType {
  const types = downloadTypes[kind]
  const requestedType = typeof format === 'string' ? fileTypeOfExtension(format) : undefined
  return requestedType !== undefined && types.includes(requestedType) ? requestedType : types[0]
}

/** Saves a written file to the user's downloads. */
export function saveFile(address: string, name: string): void {
  const link = document.createElement('a')
  link.href = address
  link.download = name
  link.click()
}
