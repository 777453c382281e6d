/** The engine's own payloads as texts: a prefix that says what it is, and the body. */
import { CommentNode, TextNode, type HtmlNode } from './html/html-node'

export const PayloadPrefix = { ppt: 'pptData;', doc: 'docData;', xls: 'xslData;', pdf: 'pdfData;' } as const
type PayloadKind = keyof typeof PayloadPrefix

/** The body of the payload that was found, without its prefix. */
type PastedPayloads = Readonly<Partial<Record<PayloadKind, string>>>

const orderInText = ['ppt', 'doc', 'xls', 'pdf'] as const
const orderInSheet = ['xls', 'doc', 'ppt', 'pdf'] as const

export function detectPayloads(text: string): PastedPayloads {
  return findFirst(text, orderInText)
}

/** The same for sheets, which look for cells first. */
export function findSheetPayload(text: string): PastedPayloads {
  return findFirst(text, orderInSheet)
}

function findFirst(text: string, order: readonly PayloadKind[]): PastedPayloads {
  const kind = order.find(name => text.includes(PayloadPrefix[name]))
  return kind ? { [kind]: text.split(PayloadPrefix[kind], 2)[1] ?? '' } : {}
}

const signatures: Readonly<Record<string, PayloadKind>> = { PPTY: 'ppt', DOCY: 'doc', XLSY: 'xls' }

/** A payload with its prefix. Programs around the page may give the bytes of a file, which begin with its kind. */
export function payloadText(payload: unknown): string | undefined {
  if (!(payload instanceof Uint8Array)) return typeof payload === 'string' ? payload : undefined
  const kind = signatures[String.fromCharCode(...payload.subarray(0, 4))]
  return kind && PayloadPrefix[kind] + new TextDecoder().decode(payload)
}

/** What stands in front of it are texts and comments at most. Some copies are wrapped in an element that says nothing. */
export function classOfFirstElement(html: HtmlNode): string {
  const content = html.find('body') ?? html
  const first = content.children.find(({ name }) => name !== TextNode && name !== CommentNode)
  const name = first?.attribute('class') ?? ''
  return first?.name === 'b' && name === '' ? classOfFirstElement(first) : name
}
