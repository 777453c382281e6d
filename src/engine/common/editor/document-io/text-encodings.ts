/** Encodings in which text and tables can be written as plain text. */

interface TextEncoding {
  /** Code page number, by which the interface and file writers identify the encoding. */
  readonly codePage: number
  /** Languages or standard by which the encoding is known. */
  readonly name: string
  /** Name of the encoding for the platform's decoder. */
  readonly label: string
}

export const UTF8_CODE_PAGE = 65001

export const textEncodings: readonly TextEncoding[] = [
  [UTF8_CODE_PAGE, 'Unicode (UTF-8)', 'utf-8'],
  [1200, 'Unicode (UTF-16)', 'utf-16le'],
  [1201, 'Unicode (UTF-16 big endian)', 'utf-16be'],
  [1256, 'Arabic (Windows)', 'windows-1256'],
  [28596, 'Arabic (ISO 8859-6)', 'iso-8859-6'],
  [1257, 'Baltic (Windows)', 'windows-1257'],
  [28594, 'Baltic (ISO 8859-4)', 'iso-8859-4'],
  [28604, 'Celtic (ISO 8859-14)', 'iso-8859-14'],
  [1250, 'Central European (Windows)', 'windows-1250'],
  [28592, 'Central European (ISO 8859-2)', 'iso-8859-2'],
  [54936, 'Chinese (GB18030)', 'gb18030'],
  [936, 'Chinese simplified (GBK)', 'gbk'],
  [950, 'Chinese traditional (Big5)', 'big5'],
  [1251, 'Cyrillic (Windows)', 'windows-1251'],
  [28595, 'Cyrillic (ISO 8859-5)', 'iso-8859-5'],
  [866, 'Cyrillic (DOS)', 'ibm866'],
  [10007, 'Cyrillic (Macintosh)', 'x-mac-cyrillic'],
  [20866, 'Cyrillic (KOI8-R)', 'koi8-r'],
  [21866, 'Cyrillic (KOI8-U)', 'koi8-u'],
  [28603, 'Estonian (ISO 8859-13)', 'iso-8859-13'],
  [1253, 'Greek (Windows)', 'windows-1253'],
  [28597, 'Greek (ISO 8859-7)', 'iso-8859-7'],
  [1255, 'Hebrew (Windows)', 'windows-1255'],
  [28598, 'Hebrew (ISO 8859-8)', 'iso-8859-8'],
  [932, 'Japanese (Shift-JIS)', 'shift_jis'],
  [51932, 'Japanese (EUC)', 'euc-jp'],
  [949, 'Korean (Windows)', 'euc-kr'],
  [28593, 'South European (ISO 8859-3)', 'iso-8859-3'],
  [874, 'Thai (Windows)', 'windows-874'],
  [1254, 'Turkish (Windows)', 'windows-1254'],
  [1258, 'Vietnamese (Windows)', 'windows-1258'],
  [1252, 'Western European (Windows)', 'windows-1252'],
  [28605, 'Western European (ISO 8859-15)', 'iso-8859-15'],
  [10000, 'Western European (Macintosh)', 'macintosh'],
].map(([codePage, name, label]) => ({ codePage, name, label }) as TextEncoding)

/**
 * Encodes text. Unicode text begins with a byte order mark, by which other programs recognise it. Characters that the
 * encoding lacks become "?".
 */
export function encodeText(text: string, codePage: number): Uint8Array<ArrayBuffer> {
  const marked = `\uFEFF${text}`
  switch (codePage) {
    case UTF8_CODE_PAGE:
      return new TextEncoder().encode(marked)
    case 1200:
    case 1201:
      return encodeUtf16(marked, codePage === 1200)
    default:
      return encodeByTable(text, codePage)
  }
}

function encodeUtf16(text: string, isLittleEndian: boolean): Uint8Array<ArrayBuffer> {
  const view = new DataView(new ArrayBuffer(text.length * 2))
  for (let i = 0; i < text.length; i++) view.setUint16(i * 2, text.charCodeAt(i), isLittleEndian)
  return new Uint8Array(view.buffer)
}

const REPLACEMENT = '?'.charCodeAt(0)

function encodeByTable(text: string, codePage: number): Uint8Array<ArrayBuffer> {
  const codes = codesOf(codePage)
  // The longest code for one UTF-16 code unit has four bytes.
  const bytes = new Uint8Array(text.length * 4)
  let length = 0
  for (const character of text) {
    const codePoint = character.codePointAt(0)!
    const code = codes.get(codePoint) ?? (codePage === GB18030 ? astralCode(codePoint) : undefined) ?? REPLACEMENT
    for (let shift = code > 0xffffff ? 24 : code > 0xffff ? 16 : code > 0xff ? 8 : 0; shift >= 0; shift -= 8) {
      bytes[length++] = code >>> shift
    }
  }
  return bytes.slice(0, length)
}

const GB18030 = 54936
/** Index of the first character beyond the basic plane among all four-byte codes. */
const ASTRAL_PLACE = 189_000
const BASIC_PLACES = 39_420

/** Codes by code point. The bytes of a code are combined into one number, with the first byte highest. */
type Codes = ReadonlyMap<number, number>
const tables = new Map<number, Codes>()

/**
 * Returns the codes of a code page. The platform can only decode, so the table is built, when first needed, by decoding
 * all possible codes.
 */
function codesOf(codePage: number): Codes {
  const known = tables.get(codePage)
  if (known) return known
  const encoding = textEncodings.find(each => each.codePage === codePage)
  if (!encoding) throw new RangeError(`Unknown code page ${codePage}`)
  const table = turnRound(new TextDecoder(encoding.label), possibleCodes(codePage))
  tables.set(codePage, table)
  return table
}

const multiByteCodePages: ReadonlySet<number> = new Set([932, 936, 949, 950, 51932, GB18030])

function* possibleCodes(codePage: number): Iterable<readonly number[]> {
  // Decoders also accept an old single-byte code for the euro sign, which other programs reject in this encoding.
  const lastByte = codePage === GB18030 ? 0x7f : 0xff
  for (let byte = 0; byte <= lastByte; byte++) if (byte !== LINE_FEED) yield [byte]
  if (!multiByteCodePages.has(codePage)) return
  for (let lead = 0x81; lead < 0xff; lead++) for (let trail = 0x40; trail < 0xff; trail++) yield [lead, trail]
  if (codePage === GB18030) for (let index = 0; index < BASIC_PLACES; index++) yield fourBytes(index)
}

/** Returns the four-byte code with an index. Its bytes are digits with 126, 10, 126 and 10 possible values. */
function fourBytes(index: number): [number, number, number, number] {
  return [
    0x81 + Math.floor(index / 12_600),
    0x30 + (Math.floor(index / 1260) % 10),
    0x81 + (Math.floor(index / 10) % 126),
    0x30 + (index % 10),
  ]
}

const numberOf = (bytes: readonly number[]) => bytes.reduce((number, byte) => number * 0x100 + byte, 0)

function astralCode(codePoint: number): number | undefined {
  return codePoint < 0x1_0000 ? undefined : numberOf(fourBytes(ASTRAL_PLACE + codePoint - 0x1_0000))
}

const LINE_FEED = 0x0a

/**
 * Decodes all codes at once, each on its own line, and returns the codes by code point. If a character has several
 * codes, the first one is used.
 */
function turnRound(decoder: TextDecoder, codes: Iterable<readonly number[]>): Codes {
  const listed = [...codes]
  const lines = decoder.decode(Uint8Array.from(listed.flatMap(code => [...code, LINE_FEED]))).split('\n')
  const table = new Map([[LINE_FEED, LINE_FEED]])
  for (const [index, code] of listed.entries()) {
    const [character = '', ...others] = lines[index] ?? ''
    const codePoint = character.codePointAt(0)
    if (codePoint === undefined || codePoint === 0xfffd || others.length > 0 || table.has(codePoint)) continue
    table.set(codePoint, numberOf(code))
  }
  return table
}
