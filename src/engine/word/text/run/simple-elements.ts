import type { MemoryStream } from '../../../common/base/memory-stream'
import { BreakKind, RunElementKind } from '../item-contract'
import { Character } from './character-classes'
import { registerRunElement } from './element-registry'
import { CRunElement } from './run-element'
import { CTextChar } from './text-char'

/** An element that is nothing but its kind. */
abstract class CPlainElement extends CRunElement {
  declare ['constructor']: new () => this

  copy(): this {
    return new this.constructor()
  }
}

/** U+0020 alone. Other white space is a `CTextChar`. */
export class CRunSpace extends CPlainElement {
  get kind(): number {
    return RunElementKind.Space
  }

  override get codePoint(): number {
    return Character.Space
  }
}

/** Layout sets its width. */
export class CRunTab extends CPlainElement {
  get kind(): number {
    return RunElementKind.Tab
  }
}

/** The last element of every paragraph. */
export class CParagraphEndMark extends CPlainElement {
  get kind(): number {
    return RunElementKind.ParagraphEnd
  }
}

/** The number of the page that it stands on. */
export class CPageNumberItem extends CPlainElement {
  get kind(): number {
    return RunElementKind.PageNumber
  }
}

/** How many pages the document has. */
export class CPageCountItem extends CPlainElement {
  get kind(): number {
    return RunElementKind.PageCount
  }
}

/** What follows stands on a new line, page or column. */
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

  /** Of the mark that shows the break, which itself has no width. */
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

registerRunElement(RunElementKind.Text, stream => new CTextChar(validCodePoint(stream.readInt32())))
registerRunElement(RunElementKind.Space, () => new CRunSpace())
registerRunElement(RunElementKind.Tab, () => new CRunTab())
registerRunElement(RunElementKind.Break, stream => {
  const stored = stream.readByte()
  return new CRunBreak(Object.values(BreakKind).find(kind => kind === stored) ?? BreakKind.Line)
})
registerRunElement(RunElementKind.ParagraphEnd, () => new CParagraphEndMark())
registerRunElement(RunElementKind.PageNumber, () => new CPageNumberItem())
registerRunElement(RunElementKind.PageCount, () => new CPageCountItem())

function validCodePoint(codePoint: number): number {
  return codePoint >= 0 && codePoint <= 0x10ffff ? codePoint : Character.Replacement
}
