import { HtmlNode } from './html/html-node'
import { payloadText } from './payloads'

/** Forms in which a selection is copied and pasted. The values are bits, so that a copy can request several forms. */
export const ClipboardDataType = {
  Text: 1,
  Html: 2,
  /** Payload of the engine, including its prefix. See `payloads`. */
  Internal: 4,
  /** Content of a PNG file, in parts. */
  Image: 8,
  /** Parsed HTML. Only used for pasting. */
  HtmlElement: 16,
} as const
export type ClipboardDataType = (typeof ClipboardDataType)[keyof typeof ClipboardDataType]

/** Type of the data in each form. */
export interface ClipboardValues {
  readonly [ClipboardDataType.Text]: string
  readonly [ClipboardDataType.Html]: string
  readonly [ClipboardDataType.Internal]: string | Uint8Array
  readonly [ClipboardDataType.Image]: readonly BlobPart[]
  readonly [ClipboardDataType.HtmlElement]: HtmlNode
}

/** Receives the copied selection in several forms, each at most once. */
export interface CopyCollector {
  setData<Kind extends ClipboardDataType>(kind: Kind, value: ClipboardValues[Kind]): void
  /**
   * Offers a payload with less content, for clipboards that have no room for the whole one. `create` is called during
   * the copy, if at all. If several are offered, the first one that fits is copied.
   */
  offerShorterPayload?(create: () => string | undefined): void
}

/** Stores the forms of a copied selection. */
export class CopiedData implements CopyCollector {
  private readonly values: Partial<Record<ClipboardDataType, ClipboardValues[ClipboardDataType]>> = {}

  setData<Kind extends ClipboardDataType>(kind: Kind, value: ClipboardValues[Kind]): void {
    this.values[kind] = value
  }

  /** Functions that create payloads with less content, the best one first. */
  readonly shorterPayloads: (() => string | undefined)[] = []

  offerShorterPayload(create: () => string | undefined): void {
    this.shorterPayloads.push(create)
  }

  get text(): string | undefined {
    return this.textOf(ClipboardDataType.Text)
  }

  get html(): string | undefined {
    return this.textOf(ClipboardDataType.Html)
  }

  get internal(): string | undefined {
    return this.textOf(ClipboardDataType.Internal)
  }

  get image(): readonly BlobPart[] | undefined {
    const value = this.values[ClipboardDataType.Image]
    return Array.isArray(value) ? value : undefined
  }

  get isEmpty(): boolean {
    return Object.keys(this.values).length === 0
  }

  private textOf(kind: ClipboardDataType): string | undefined {
    const value = this.values[kind]
    return typeof value === 'string' ? value : undefined
  }
}

/** Pasted content in several forms. The first form that can be read is pasted, in this order. */
export interface PastedContent {
  /** Payload of the engine, with its prefix. */
  readonly payload: string | undefined
  readonly html: HtmlNode | undefined
  readonly text: string | undefined
}

/** Returns the content of a paste. `element` and `text` are other forms of `data`. */
export function pastedContent<Kind extends ClipboardDataType>(
  kind: Kind,
  data: ClipboardValues[Kind],
  element?: HtmlNode,
  text?: string,
): PastedContent {
  return {
    payload: kind === ClipboardDataType.Internal ? payloadText(data) : undefined,
    html: data instanceof HtmlNode ? data : element,
    text: kind === ClipboardDataType.Text && typeof data === 'string' ? data : text,
  }
}
