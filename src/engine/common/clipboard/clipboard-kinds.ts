import { HtmlNode } from './html/html-node'
import { payloadText } from './payloads'

/** The forms in which a selection is copied and pasted. They are bits: a copy can ask for several. */
export const ClipboardDataType = {
  Text: 1,
  Html: 2,
  /** The engine's own payload, behind its prefix: see `payloads`. */
  Internal: 4,
  /** The parts of a PNG file. */
  Image: 8,
  /** Parsed HTML; only pastes have it. */
  HtmlElement: 16,
} as const
export type ClipboardDataType = (typeof ClipboardDataType)[keyof typeof ClipboardDataType]

/** What each form holds. */
export interface ClipboardValues {
  readonly [ClipboardDataType.Text]: string
  readonly [ClipboardDataType.Html]: string
  readonly [ClipboardDataType.Internal]: string | Uint8Array
  readonly [ClipboardDataType.Image]: readonly BlobPart[]
  readonly [ClipboardDataType.HtmlElement]: HtmlNode
}

/** A copy hands its forms to this, each at most once. */
export interface CopyCollector {
  setData<Kind extends ClipboardDataType>(kind: Kind, value: ClipboardValues[Kind]): void
}

/** Keeps what a copy has given. */
export class CopiedData implements CopyCollector {
  private readonly values: Partial<Record<ClipboardDataType, ClipboardValues[ClipboardDataType]>> = {}

  setData<Kind extends ClipboardDataType>(kind: Kind, value: ClipboardValues[Kind]): void {
    this.values[kind] = value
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

/** What a paste brings. The first that can be read is pasted, in this order. */
export interface PastedContent {
  /** With its prefix. */
  readonly payload: string | undefined
  readonly html: HtmlNode | undefined
  readonly text: string | undefined
}

/** `element` and `text` are other forms of the data. */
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
