export type DocumentKind = 'word' | 'cell' | 'slide' | 'pdf'
export type PayloadSignature = 'DOCY' | 'XLSY' | 'PPTY' | 'PDF'

/** What the first bytes of a file say: what one of the editors reads, a file that the app converts first, or neither. */
type ByteFormat = PayloadSignature | 'to-convert' | 'unknown'

const firstBytes: [bytes: string, format: ByteFormat][] = [
  ['DOCY;', 'DOCY'],
  ['XLSY;', 'XLSY'],
  ['PPTY;', 'PPTY'],
  // Office packages, the older binary office files.
  ['PK', 'to-convert'],
  ['\xD0\xCF\x11\xE0\xA1\xB1\x1A\xE1', 'to-convert'],
]

/** PDF files may begin with something else, such as what a mail program has put there. */
const pdfStart = '%PDF-'
const longestPreamble = 1024

/** Looks at the content alone; a file's name and its declared type may say anything. */
export function formatOfBytes(bytes: Uint8Array): ByteFormat {
  const start = String.fromCharCode(...bytes.subarray(0, 8))
  const known = firstBytes.find(([first]) => start.startsWith(first))?.[1]
  if (known) return known
  return String.fromCharCode(...bytes.subarray(0, longestPreamble)).includes(pdfStart) ? 'PDF' : 'unknown'
}
