/*
 * Works out where the frame of a block control lies. The constructor walks from one paragraph to
 * the outermost neighbours that still belong to the control and stores their pages once, while
 * label and color are read from the control on each access. `getBoxes` then answers for one page
 * at a time from the columns of the container.
 */
import type { ControlBox, FramedControl } from '../../common/graphics/page-marks/framed-control'
import { controlsInColumn } from '../blocks/control-drawing'
import { transformOf } from '../blocks/text-transform'
import type { CBlockContentControl } from '../controls/block-control'
import type { BlockElement } from '../text/block-element'
import type { CParagraph } from '../text/paragraph/paragraph'
import { containerOf } from '../text/paragraph/paragraph-commands'
import { colorOfFrame, labelOfFrame } from './control-look'

/** Frame of a content control around paragraphs and tables, shown while one of them is edited. */
export class BlockFrame implements FramedControl {
  readonly control: CBlockContentControl
  readonly kind = 'plain'
  readonly transform: FramedControl['transform']
  readonly pageRange: readonly [first: number, last: number]
  private readonly container: ReturnType<typeof containerOf>

  constructor(control: CBlockContentControl, paragraph: CParagraph) {
    this.control = control
    this.container = containerOf(paragraph.parent)
    this.transform = transformOf(this.container)
    const isInside = (element: BlockElement | undefined): element is BlockElement =>
      element?.controls.includes(control) === true
    let [first, last]: BlockElement[] = [paragraph, paragraph]
    // Each walk stops at the first neighbour outside the control, so a later element with the same
    // control is not reached.
    while (isInside(first!.previous)) first = first!.previous
    while (isInside(last!.next)) last = last!.next
    // An element with 3 parts that starts on page 4 ends on 4 + 3 - 1 = 6. With 0 parts it counts
    // as one and ends on page 4.
    const lastPage = last!.placement.page + Math.max(last!.getPartCount(), 1) - 1
    this.pageRange = [first!.placement.page, lastPage]
  }

  get id(): string {
    return this.control.id
  }

  get label(): string {
    return labelOfFrame(this.control)
  }

  get color(): FramedControl['color'] {
    return colorOfFrame(this.control)
  }

  getBoxes(page: number): readonly ControlBox[] {
    const { container, control } = this
    const [first, last] = this.pageRange
    if (!container || page < first || last < page) return []
    // Several columns can share a page, so their boxes are joined.
    return container.columns.flatMap((shown, index) =>
      shown.page === page ? (controlsInColumn(container, index).get(control) ?? []) : [],
    )
  }
}
