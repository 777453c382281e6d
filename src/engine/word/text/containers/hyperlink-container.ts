import type { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import { ofClass, registerObjectClass } from '../../../common/base/history/zyl-dfh'
import { fileAction, slideIndexIn, slideJump } from '../../../common/base/links'
import type { MemoryStream } from '../../../common/base/memory-stream'
import { recordedValue } from '../../../common/base/records/recorded-fields'
import { string } from '../../../common/base/records/records'
import { translate } from '../../../common/base/translate'
import type { ParagraphItem } from '../item-contract'
import { joinContainers, splitContainer } from './container-editing'
import { InlineDFH } from './inline-dfh'
import { CInlineContainer } from './inline-container'

export interface HyperlinkTarget {
  /** Address that the link opens. Only `openLink` may open it. */
  readonly address?: string | undefined
  /** Name of a bookmark, in the document at `address` or, without an address, in the same document. */
  readonly anchor?: string | undefined
  readonly tooltip?: string | undefined
}

/** Text that links to an address or to a bookmark. `hyperlinkFields` changes its target. */
export class CHyperlinkContainer extends CInlineContainer implements HyperlinkTarget {
  readonly itemKind = 'hyperlink'
  readonly classNumber = InlineDFH.Hyperlink
  readonly leavesCursorAtEdge = true
  address: string | undefined
  anchor: string | undefined
  tooltip: string | undefined
  /** Whether the link has already been opened. */
  isVisited = false

  constructor({ address, anchor, tooltip }: HyperlinkTarget = {}, id?: string) {
    super(id)
    this.address = address
    this.anchor = anchor
    this.tooltip = tooltip
  }

  createAlike(): CHyperlinkContainer {
    return new CHyperlinkContainer(this)
  }

  splitAtCursor(): CHyperlinkContainer {
    const next = this.createAlike()
    splitContainer(this, next)
    return next
  }

  joinNext(next: ParagraphItem): boolean {
    const isSame =
      next instanceof CHyperlinkContainer &&
      next.address === this.address &&
      next.anchor === this.anchor &&
      next.tooltip === this.tooltip
    if (isSame) joinContainers(this, next)
    return isSame
  }

  protected writeOwn(stream: MemoryStream): void {
    for (const text of [this.address, this.anchor, this.tooltip]) {
      stream.writeBool(text !== undefined)
      if (text !== undefined) stream.writeString(text)
    }
  }

  protected readOwn(stream: BinaryStreamReader): void {
    const read = (): string | undefined => (stream.readBool() ? stream.readString() : undefined)
    this.address = read()
    this.anchor = read()
    this.tooltip = read()
  }
}

registerObjectClass(InlineDFH.Hyperlink, id => new CHyperlinkContainer({}, id))

function field(number: number, name: 'address' | 'anchor' | 'tooltip') {
  return recordedValue(number, string, {
    isTarget: ofClass(InlineDFH.Hyperlink),
    get: (link: CHyperlinkContainer) => link[name],
    put(link, text) {
      link[name] = text
    },
  })
}

/** Setters of a hyperlink that record each change in the history. */
export const hyperlinkFields = {
  address: field(InlineDFH.HyperlinkTarget, 'address'),
  anchor: field(InlineDFH.HyperlinkAnchor, 'anchor'),
  tooltip: field(InlineDFH.HyperlinkTooltip, 'tooltip'),
}

/** Addresses that start an action in a slide show, with their tooltips. */
export const slideActions: ReadonlyMap<string, string> = new Map([
  [`${slideJump}firstslide`, 'First Slide'],
  [`${slideJump}lastslide`, 'Last Slide'],
  [`${slideJump}nextslide`, 'Next Slide'],
  [`${slideJump}previousslide`, 'Previous Slide'],
])

/** Returns the text that is shown next to the pointer. */
export function getTooltipText(link: CHyperlinkContainer): string {
  const { address, anchor, tooltip } = link
  if (tooltip !== undefined) return tooltip
  if (address === undefined) return anchor === undefined ? '' : translate('Current Document')
  const isInSlide = link.paragraph?.isInDocument === false
  return (isInSlide ? slideActionText(address) : undefined) ?? (anchor === undefined ? address : `${address}#${anchor}`)
}

function slideActionText(address: string): string | undefined {
  const action = slideActions.get(address)
  if (action) return translate(action)
  if (address.startsWith(fileAction)) return address.slice(`${fileAction}?file=`.length)
  const slide = slideIndexIn(address)
  return slide === undefined ? undefined : translate('Slide ') + (slide + 1)
}
