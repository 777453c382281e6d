/** Clipboard texts in the engine's own format: a prefix that names the kind of document, and the content. */
import { CommentNode, TextNode, type HtmlNode } from './html/html-node'

export const PayloadPrefix = { ppt: 'pptData;', doc: 'docData;', xls: 'xslData;', pdf: 'pdfData;' } as const
type PayloadKind = keyof typeof PayloadPrefix

/** The payload that was found in a clipboard text, without its prefix. Has at most one entry. */
type PastedPayloads = Readonly<Partial<Record<PayloadKind, string>>>

const orderInText = ['ppt', 'doc', 'xls', 'pdf'] as const
const orderInSheet = ['xls', 'doc', 'ppt', 'pdf'] as const

export function detectPayloads(text: string): PastedPayloads {
  return findFirst(text, orderInText)
}

/** Finds the payload in a clipboard text like `detectPayloads`, but looks for cells first. */
export function findSheetPayload(text: string): PastedPayloads {
  return findFirst(text, orderInSheet)
}

function findFirst(text: string, order: readonly PayloadKind[]): PastedPayloads {
  const kind = order.find(name => text.includes(PayloadPrefix[name]))
  return kind ? { [kind]: text.split(PayloadPrefix[kind], 2)[1] ?? '' } : {}
}

const signatures: Readonly<Record<string, PayloadKind>> = { PPTY: 'ppt', DOCY: 'doc', XLSY: 'xls' }

/**
 * Returns a payload as text with its prefix. A native app around the page can pass the bytes of a file instead, which
 * begin with a signature of its kind. Returns undefined for anything else.
 */
export function payloadText(payload: unknown): string | undefined {
  if (!(payload instanceof Uint8Array)) return typeof payload === 'string' ? payload : undefined
  const kind = signatures[String.fromCharCode(...payload.subarray(0, 4))]
  return kind && PayloadPrefix[kind] + new TextDecoder().decode(payload)
}

/**
 * Returns the class of the first element in the copied HTML, or "" if it has none. Ignores a `b` element without a
 * class, in which some programs wrap everything.
 */
export function classOfFirstElement(html: HtmlNode): string {
  const content = html.find('body') ?? html
  const first = content.children.find(({ name }) => name !== TextNode && name !== CommentNode)
  const name = first?.attribute('class') ?? ''
  return first?.name === 'b' && name === '' ? classOfFirstElement(first) : name
}
