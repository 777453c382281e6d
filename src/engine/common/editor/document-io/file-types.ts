/** File types that an editor can be asked to write. The interface uses the same numbers; 0 is not a file type. */
export const c_oZylFileType = {
  DOCX: 1,
  XLSX: 2,
  PPTX: 3,
  ODT: 4,
  ODS: 5,
  ODP: 6,
  PDF: 7,
  PDFA: 8,
  CSV: 9,
  TXT: 10,
  RTF: 11,
  DOTX: 12,
  OTT: 13,
  XLTX: 14,
  OTS: 15,
  POTX: 16,
  OTP: 17,
  DOCM: 18,
  XLSM: 19,
  PPTM: 20,
  XLSB: 21,
  HTML: 22,
  EPUB: 23,
  JPG: 24,
  PNG: 25,
} as const

export type FileType = (typeof c_oZylFileType)[keyof typeof c_oZylFileType]

const byExtension = new Map<string, FileType>(Object.entries(c_oZylFileType))

/** Returns the file type for an extension without a dot, in upper or lower case, or undefined if it is unknown. */
export function fileTypeOfExtension(extension: string): FileType | undefined {
  return byExtension.get(extension.toUpperCase())
}

/** Returns the extension of a file type, in lower case and without a dot. */
export function extensionOfFileType(fileType: FileType): string {
  return Object.entries(c_oZylFileType)
    .find(([, type]) => type === fileType)![0]
    .toLowerCase()
}
