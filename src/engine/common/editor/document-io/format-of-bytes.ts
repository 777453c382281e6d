export type DocumentKind = 'word' | 'cell' | 'slide' | 'pdf'
export type PayloadSignature = 'DOCY' | 'XLSY' | 'PPTY' | 'PDF'

/** Format of a file: the payload of an editor, a file that the app must convert first, or an unknown format. */
type ByteFormat = PayloadSignature | 'to-convert' | 'unknown'

const firstBytes: [bytes: string, format: ByteFormat][] = [
  ['DOCY;', 'DOCY'],
  ['XLSY;', 'XLSY'],
  ['PPTY;', 'PPTY'],
  // Office packages and older binary office files.
  ['PK', 'to-convert'],
  ['\xD0\xCF\x11\xE0\xA1\xB1\x1A\xE1', 'to-convert'],
]

/** Start of a PDF file. It may follow other data, for example from a mail program. */
const pdfStart = '%PDF-'
const longestPreamble = 1024

/** Returns the format of a file. Only its content counts, because its name and declared type can be wrong. */
export function formatOfBytes(bytes: Uint8Array): ByteFormat {
  const start = String.fromCharCode(...bytes.subarray(0, 8))
  const known = firstBytes.find(([first]) => start.startsWith(first))?.[1]
  if (known) return known
  return String.fromCharCode(...bytes.subarray(0, longestPreamble)).includes(pdfStart) ? 'PDF' : 'unknown'
}
