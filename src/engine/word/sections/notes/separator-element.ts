import { millimetresPerPoint } from '../../../common/base/constants/units'
import { LineAlignment, type RendererBase } from '../../../common/graphics/renderer-base'
import { recalculateColumn } from '../../blocks/container-layout'
import { drawColumn } from '../../blocks/container-drawing'
import { CBlockContainer } from '../../blocks/block-container'
import { RunElementKind } from '../../text/item-contract'
import { isParagraph } from '../../text/layout/paragraph-spacing'
import { CParagraphSpacing } from '../../text/props/indent-spacing'
import { CParagraphProps } from '../../text/props/paragraph-props'
import { runWithoutTrackedRevisions } from '../../text/props/track-changes-state'
import { registerRunElement } from '../../text/run/element-registry'
import { CRunElement } from '../../text/run/run-element'
import { CTextRun } from '../../text/run/text-run'
import { runWithoutHistory } from '../../../common/base/history/run-without-history'
import { objectRegistry } from '../../../common/base/object-registry'
import type { SectionsDocument } from '../sections-document'

type SeparatorKind = typeof RunElementKind.NoteSeparator | typeof RunElementKind.ContinuationSeparator

const thickness = millimetresPerPoint / 2
/** Smallest room next to a drawing in which the line is placed, in mm. */
const shortest = 10

/** Line between text and notes, at about half the height of lower-case letters. */
class CNoteSeparator extends CRunElement {
  readonly kind: SeparatorKind
  /** Length in mm. */
  length = 0

  constructor(kind: SeparatorKind) {
    super()
    this.kind = kind
    this.width = shortest
  }

  override readonly inlineHeight = 1

  override drawInline(renderer: RendererBase, x: number, y: number): void {
    renderer.setPenColor(0, 0, 0, 255)
    renderer.drawHorizontalLine(LineAlignment.After, y - this.inlineHeight, x, x + this.length, thickness)
  }

  copy(): CNoteSeparator {
    return new CNoteSeparator(this.kind)
  }
}

for (const kind of [RunElementKind.NoteSeparator, RunElementKind.ContinuationSeparator] as const) {
  registerRunElement(kind, () => new CNoteSeparator(kind))
}

/**
 * Length of the line as a part of the column width. Above notes that continue from the previous page, it is as wide as
 * the column.
 */
const partOfColumn: Readonly<Record<SeparatorKind, number>> = {
  [RunElementKind.NoteSeparator]: 1 / 3,
  [RunElementKind.ContinuationSeparator]: 1,
}

/** Text that contains the separator line above notes. One object is used for all pages. */
export class NotesSeparator {
  private readonly document: SectionsDocument
  private readonly element: CNoteSeparator
  private content: CBlockContainer | undefined = undefined

  constructor(document: SectionsDocument, kind: SeparatorKind) {
    this.document = document
    this.element = new CNoteSeparator(kind)
  }

  /** Lays out the separator at a position on a page and returns its height. Lengths are in mm. */
  layOut(page: number, x: number, y: number, width: number): number {
    const content = (this.content ??= this.create())
    const { element } = this
    recalculateColumn(content, 0, { x, y, xLimit: x + width, yLimit: Infinity, page, column: 0 })
    const [paragraph] = content.content
    const ranges = isParagraph(paragraph) ? paragraph.lines[0]!.ranges : []
    // Floating objects leave less room for the line.
    const room = ranges.find(range => range.start < range.end)
    element.length = Math.min(width * partOfColumn[element.kind], room ? room.xEnd - room.x : width)
    return (content.columns[0]?.bounds.bottom ?? y) - y
  }

  draw(page: number, x: number, y: number, width: number, renderer: RendererBase): void {
    this.layOut(page, x, y, width)
    if (this.content) drawColumn(this.content, 0, renderer)
  }

  /** Creates the text without recording it for undo or as a tracked change. */
  private create(): CBlockContainer {
    const create = (): CBlockContainer => {
      const { document } = this
      const content = new CBlockContainer({ id: '', containerKind: 'note', document, onContentChanged() {} })
      const [paragraph] = content.content
      if (!isParagraph(paragraph)) return content
      paragraph.pr = new CParagraphProps({ Spacing: new CParagraphSpacing({ Before: 0, After: 0, Line: 1 }) }).share()
      const run = new CTextRun(paragraph)
      run.fill([this.element])
      paragraph.fill([run])
      return content
    }
    return objectRegistry.withoutRegistration(() => runWithoutHistory(() => runWithoutTrackedRevisions(create)))
  }
}
