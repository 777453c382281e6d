export type DocumentKind = 'word' | 'cell' | 'slide'
export type PayloadSignature = 'DOCY' | 'XLSY' | 'PPTY'

/** What the first bytes of a file say: a payload of one of the editors, a file that the app converts first, or neither. */
type ByteFormat = PayloadSignature | 'to-convert' | 'unknown'

const firstBytes: [bytes: string, format: ByteFormat][] = [
  ['DOCY;', 'DOCY'],
  ['XLSY;', 'XLSY'],
  ['PPTY;', 'PPTY'],
  // Office packages, the older binary office files, PDF.
  ['PK', 'to-convert'],
  ['\xD0\xCF\x11\xE0\xA1\xB1\x1A\xE1', 'to-convert'],
  ['%PDF', 'to-convert'],
]

/** Looks at the content alone; a file's name and its declared type may say anything. */
export function formatOfBytes(bytes: Uint8Array): ByteFormat {
  const start = String.fromCharCode(...bytes.subarray(0, 8))
  return firstBytes.find(([first]) => start.startsWith(first))?.[1] ?? 'unknown'
}
