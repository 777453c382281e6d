import type { MemoryStream } from '../../../common/base/memory-stream'
import { pageCountText, pageNumberText } from '../fields/page-number-text'
import { BreakKind, RunElementKind } from '../item-contract'
import { TabLeader } from '../props/tab-stops'
import { Character, validCodePoint } from './character-classes'
import { registerRunElement } from './element-registry'
import { CRunElement, type ElementPlace } from './run-element'
import { shareLetter } from './text-char'

/** Creates the class for elements that have no data except their kind. */
function plainElement(kind: RunElementKind) {
  return class PlainElement extends CRunElement {
    declare ['constructor']: new () => this

    get kind(): number {
      return kind
    }

    copy(): this {
      return new this.constructor()
    }
  }
}

/**
 * The space character U+0020. Other white space is a `CTextChar`. Like letters, spaces never change and are shared
 * between many places.
 */
export class CRunSpace extends CRunElement {
  get kind(): number {
    return RunElementKind.Space
  }

  override get codePoint(): number {
    return Character.Space
  }

  protected override withLayoutBits(layoutBits: number): CRunSpace {
    return layoutBits === this.layoutBits ? this : shareSpace(layoutBits)
  }

  copy(): CRunSpace {
    return shareSpace()
  }
}

/** Shared spaces by their `layoutBits`. A text has one or two for each font and size. */
const spaces = new Map<number, CRunSpace>()
const mostSpaces = 1000

/** Returns the space with these layout results. Equal spaces are shared. */
export function shareSpace(layoutBits = 0): CRunSpace {
  let space = spaces.get(layoutBits)
  if (!space) {
    if (spaces.size >= mostSpaces) spaces.clear()
    spaces.set(layoutBits, (space = new CRunSpace(layoutBits)))
  }
  return space
}

/** Tab character. The layout sets its width and leader. */
export class CRunTab extends plainElement(RunElementKind.Tab) {
  leader: TabLeader = TabLeader.None

  override get width(): number {
    return super.width
  }

  override set width(width: number) {
    super.width = width
  }
}

/** Last element of every paragraph. */
export class CParagraphEndMark extends plainElement(RunElementKind.ParagraphEnd) {}

/** Number of the page that shows the element. */
export class CPageNumberItem extends plainElement(RunElementKind.PageNumber) {
  override getShownText({ run, page }: ElementPlace): string {
    return pageNumberText(run.parent?.resultFormats ?? [], run.paragraph, page)
  }
}

/** Number of pages in the document. */
export class CPageCountItem extends plainElement(RunElementKind.PageCount) {
  override getShownText({ run }: ElementPlace): string {
    return pageCountText(run.parent?.resultFormats ?? [], run.paragraph)
  }
}

/** Break after which the text continues on a new line, page or column. */
export class CRunBreak extends CRunElement {
  readonly breakKind: BreakKind
  private markWidth = 0

  constructor(breakKind: BreakKind) {
    super()
    this.breakKind = breakKind
  }

  get kind(): number {
    return RunElementKind.Break
  }

  /** Width of the mark that shows the break, in mm. The break itself has no width. */
  override get visibleWidth(): number {
    return this.markWidth
  }

  override set visibleWidth(width: number) {
    this.markWidth = width
  }

  copy(): CRunBreak {
    return new CRunBreak(this.breakKind)
  }

  override writeBody(stream: MemoryStream): void {
    stream.writeByte(this.breakKind)
  }
}

registerRunElement(RunElementKind.Space, () => shareSpace())
for (const Element of [CRunTab, CParagraphEndMark, CPageNumberItem, CPageCountItem]) {
  registerRunElement(new Element().kind, () => new Element())
}
registerRunElement(RunElementKind.Text, stream => shareLetter(validCodePoint(stream.readInt32())))
registerRunElement(RunElementKind.Break, stream => {
  const stored = stream.readByte()
  return new CRunBreak(Object.values(BreakKind).find(kind => kind === stored) ?? BreakKind.Line)
})
