import {
  arrayAsString,
  decodePDFRawStream,
  PDFArray,
  type PDFObject,
  type PDFPageLeaf,
  PDFRawStream,
} from '@cantoo/pdf-lib'

/** Returns the decompressed content of a stream, with one character for each byte. */
export const contentOfStream = (stream: PDFObject | undefined): string =>
  stream instanceof PDFRawStream ? arrayAsString(decodePDFRawStream(stream).decode()) : ''

/** Returns the content of a page. `read` returns that of each of its streams. */
export function contentOfPage(page: PDFPageLeaf, read = contentOfStream): string {
  const content = page.Contents()
  const parts = content instanceof PDFArray ? content.asArray().map(ref => page.context.lookup(ref)) : [content]
  return parts.map(part => read(part)).join('\n')
}

/** Matches tokens that are operators. All others are operands. */
export const isOperator = /^(?!(?:true|false|null)$)[A-Za-z'"]/
const token = /%[^\r\n]*|\(|<<|>>|<[^>]*>|[[\]{})]|\/?[^\s\0()<>[\]{}/%]+|\//g
const endOfPicture = /[\s\0]EI(?=[\s\0]|$)/g

/**
 * Returns the tokens in the content of a page or a form, without comments. The token `ID` includes the data of the
 * inline picture that it begins.
 */
export function* tokensOf(content: string): Generator<string> {
  let at = 0
  for (;;) {
    token.lastIndex = at
    const match = token.exec(content)
    if (!match) return
    const [text] = match
    const start = match.index
    at = start + text.length
    if (text === '(') at = endOfString(content, start)
    if (text === 'ID') {
      endOfPicture.lastIndex = at
      at = endOfPicture.exec(content) ? endOfPicture.lastIndex : content.length
    }
    if (!text.startsWith('%')) yield content.slice(start, at)
  }
}

function endOfString(content: string, start: number): number {
  let depth = 0
  for (let at = start; at < content.length; at++) {
    const letter = content[at]
    if (letter === '\\') at++
    else if (letter === '(') depth++
    else if (letter === ')' && --depth === 0) return at + 1
  }
  return content.length
}
