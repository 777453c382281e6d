/** The engine's own payloads as texts: a prefix that says what it is, and the body. */
import { CommentNode, TextNode, type HtmlNode } from './html/html-node'

export const PayloadPrefix = { ppt: 'pptData;', doc: 'docData;', xls: 'xslData;', pdf: 'pdfData;' } as const
export type PayloadKind = keyof typeof PayloadPrefix

/** The bodies that were found, without their prefixes. */
export type PastedPayloads = Readonly<Partial<Record<PayloadKind, string | Uint8Array>>>

const orderInText = ['ppt', 'doc', 'xls', 'pdf'] as const
const orderInSheet = ['xls', 'doc', 'ppt', 'pdf'] as const

const signatures: Readonly<Record<string, PayloadKind>> = { PPTY: 'ppt', DOCY: 'doc', XLSY: 'xls' }

/** A payload comes as it is, or in the class attribute of the first element of copied HTML. */
export function detectPayloads(html: HtmlNode | undefined, payload?: string | Uint8Array): PastedPayloads {
  if (typeof payload === 'string') return findInText(payload, orderInText)
  if (payload) {
    const kind = signatures[String.fromCharCode(...payload.subarray(0, 4))]
    return kind ? { [kind]: payload } : {}
  }
  return html ? payloadsFromHtml(html) : {}
}

/** The same for sheets, which look for cells first. */
export function findSheetPayload(payload: string): PastedPayloads {
  return findInText(payload, orderInSheet)
}

function findInText(text: string, order: readonly PayloadKind[]): PastedPayloads {
  const kind = order.find(name => text.includes(PayloadPrefix[name]))
  return kind ? { [kind]: text.split(PayloadPrefix[kind], 2)[1] ?? '' } : {}
}

/** Of several payloads of one kind the last one counts. */
export function payloadsFromHtml(html: HtmlNode): PastedPayloads {
  const found: Partial<Record<PayloadKind, string | Uint8Array>> = {}
  for (const piece of classOfFirstElement(html).split(' ')) Object.assign(found, findInText(piece, orderInSheet))
  return found
}

/** What stands in front of it are texts and comments at most. */
export function classOfFirstElement(html: HtmlNode): string {
  const content = html.find('body') ?? html
  const first = content.children.find(({ name }) => name !== TextNode && name !== CommentNode)
  return first?.attribute('class') ?? ''
}
