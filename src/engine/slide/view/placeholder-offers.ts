import { PlaceholderType } from '../../common/base/constants/drawing-codes'
import { clearSelection, selectDrawing } from '../../common/drawing/control/selection/selection'
import { isHidden } from '../../common/drawing/objects/drawing-hit-tests'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { Shape } from '../../common/drawing/objects/shape/shape'
import { showsPrompt } from '../../common/drawing/shape-text/shape-text-drawing'
import type { ButtonKind } from '../../common/graphics/page-marks/button-icons'
import type { Placeholder } from '../../common/graphics/page-marks/button-group'
import { PlaceholderButtons } from '../../common/graphics/page-marks/placeholder-buttons'
import type { Point } from '../../common/graphics/matrix-2d'
import { platform } from '../../common/base/platform'
import { updateInterface } from '../model/interface-state'
import { kindOf, placeholderOf } from '../model/placeholders'
import { drawingsOn } from '../model/slide-drawings'
import type { SlideView } from './slide-view'

/** Buttons in an empty placeholder, by the type of its content. */
const offered: { readonly [Type in PlaceholderType]?: readonly ButtonKind[] } = {
  [PlaceholderType.pic]: ['image'],
  [PlaceholderType.clipArt]: ['image'],
  [PlaceholderType.tbl]: ['table'],
  [PlaceholderType.chart]: ['chart'],
  [PlaceholderType.dgm]: ['smartart'],
  [PlaceholderType.obj]: ['table', 'chart', 'smartart', 'image'],
}

/** Buttons in the middle of empty placeholders, which insert an object there. */
export class PlaceholderOffers {
  private readonly stage: SlideView
  private buttons: PlaceholderButtons

  constructor(stage: SlideView) {
    this.stage = stage
    this.buttons = this.createButtons()
  }

  private createButtons(): PlaceholderButtons {
    const { stage } = this
    return new PlaceholderButtons({
      onButton: (kind, { placeholder }, x, y) => {
        this.select(placeholder.id)
        const { pixelRatio } = platform.screen
        const position = stage.host.viewToPlace(stage.view, { x: x / pixelRatio, y: y / pixelRatio })
        stage.host.editor.raise('zyl_onPlaceholderButton', kind, position.x, position.y)
        // A panel covers the slide now. New buttons are created, so that none stays pressed.
        this.buttons = this.createButtons()
        this.update()
      },
      closeMenu: () => stage.host.editor.raise('zyl_onClosePlaceholderMenu'),
      redraw: () => stage.mark('overlay'),
    })
  }

  /** Selects the placeholder, because the new object replaces the selected drawing. */
  private select(id: string): void {
    const { page, host } = this.stage
    const drawing = page?.drawings.find(drawing => drawing.id === id)
    if (!page || !drawing) return
    const { presentation } = host.editor
    host.focus('slide')
    const { controller } = drawingsOn(page)
    clearSelection(controller)
    selectDrawing(controller, drawing, 0)
    updateInterface(presentation)
  }

  update(): void {
    const { page, host } = this.stage
    const isOffered = page?.drawingParentKind === 'slide' && host.editor.permits('edit')
    this.buttons.update(isOffered ? offersOn(page.drawings) : [])
  }

  draw(): void {
    const { overlay, page, slideRect: rect } = this.stage
    if (page) this.buttons.draw(overlay, 0, { rect, ...page.size })
  }

  /** Handles a press at a point in layout pixels of the view. Returns whether it hits a button. */
  press(point: Point): boolean {
    return this.ask('press', point)
  }

  /** Whether a press at `point` would hit a button, even if its placeholder is selected. */
  isAt(point: Point): boolean {
    return this.ask('isAt', point)
  }

  private ask(question: 'press' | 'isAt', { x, y }: Point): boolean {
    const { page, slideRect: rect } = this.stage
    const { pixelRatio } = platform.screen
    const pixel = { x: x * pixelRatio, y: y * pixelRatio }
    return page !== undefined && this.buttons[question](pixel, 0, { rect, ...page.size })
  }
}

/**
 * Returns the placeholders that get buttons. Those with another drawing in their middle get none.
 * Buttons would hide that drawing and take its presses.
 */
export function offersOn(drawings: readonly GraphicObjectBase[]): readonly Placeholder[] {
  const shown = drawings.filter(drawing => !isHidden(drawing))
  const filled = shown.filter(drawing => !(drawing instanceof Shape && showsPrompt(drawing)))
  return shown.flatMap(drawing => (filled.some(other => isInMiddle(other, drawing)) ? [] : offerFor(drawing)))
}

function isInMiddle({ bounds: other }: GraphicObjectBase, { bounds }: GraphicObjectBase): boolean {
  const { left, top, right, bottom } = bounds
  // The buttons are nearly as high as most placeholders on phones.
  const [besides, above] = [(right - left) / 4, (bottom - top) / 8]
  const isLeftOrRight = other.right < left + besides || other.left > right - besides
  return !isLeftOrRight && other.bottom > top + above && other.top < bottom - above
}

function offerFor(drawing: GraphicObjectBase): readonly Placeholder[] {
  const placeholder = placeholderOf(drawing)
  const buttons = placeholder && offered[kindOf(placeholder)]
  if (!buttons || !(drawing instanceof Shape) || !showsPrompt(drawing)) return []
  const { id, extX: width, extY: height, transform } = drawing
  return [{ id, buttons, anchor: { page: 0, rect: { x: 0, y: 0, width, height }, transform } }]
}
