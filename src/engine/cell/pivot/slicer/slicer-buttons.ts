/** Selects slicer buttons by dragging, and draws them. */
import { LineAlignment, type RendererBase } from '../../../common/graphics/renderer-base'
import type { AutoFilterValueItem } from '../../model/filters/filter-dialog-values'
import { pivotCaptions } from '../table/pivot-codes'
import { buttonBox, buttonsInView, type SlicerLayout } from './slicer-layout'
import type { ShownSlicer, SlicerShape } from './slicer-shape'
import { componentsOf, drawFrame, fillColor, itemElement, styleBorder, styleFormat } from './slicer-style'

/** Whether each button is selected. */
export type ButtonSelection = readonly boolean[]

/**
 * Returns the selection after a drag from the button `anchor` to the button `end`. Only these and all buttons between
 * them are selected. If `isMulti` is true, the state of the first button is reversed, the others in the drag get the
 * same state, and all buttons outside it stay as they are.
 */
export function selectRange(
  values: readonly AutoFilterValueItem[],
  anchor: number,
  end: number,
  isMulti: boolean,
): ButtonSelection {
  const [first, last] = [Math.min(anchor, end), Math.max(anchor, end)]
  const isSelected = !isMulti || !values[anchor]?.visible
  return values.map(({ visible }, i) => (i >= first && i <= last ? isSelected : isMulti && visible))
}

/** Returns the values with the new selection, or undefined if it is the same as before. */
export function withSelection(
  values: readonly AutoFilterValueItem[],
  selection: ButtonSelection,
): readonly AutoFilterValueItem[] | undefined {
  if (values.every(({ visible }, i) => visible === selection[i])) return undefined
  return values.map((value, i) => ({ ...value, visible: selection[i] ?? value.visible }))
}

export function drawButtons(
  renderer: RendererBase,
  shape: SlicerShape,
  { workbook, slicer, values }: ShownSlicer,
  layout: SlicerLayout,
): void {
  const { list } = layout
  const { scroll, selection, pressedButton, hovered } = shape
  const [first, end] = buttonsInView(layout, scroll)
  renderer.saveState()
  renderer.setTransformMatrix(shape.transform)
  // Half of the border of each button is outside its box, so the clip area must be larger.
  const margin = 0.3
  renderer.addClipRect(list.x - margin, list.y - margin, list.width + 2 * margin, list.height + 2 * margin)
  for (let i = first; i < end; i++) {
    const value = values[i]!
    const isSelected = selection?.[i] ?? value.visible
    const isHovered = i === (pressedButton ?? hovered?.button)
    const element = itemElement({ isSelected, hasData: !value.hasNoData, isHovered })
    const format = styleFormat(workbook, slicer.style, element)
    const box = buttonBox(layout, i, scroll)
    renderer.setTransformMatrix(shape.transform)
    renderer.setIntegerGrid(true)
    const fill = fillColor(workbook, format?.fill)
    if (fill !== undefined) {
      renderer.setBrushColor(...componentsOf(fill), 255)
      renderer.fillRect(box.x, box.y, box.width, box.height)
    }
    const text = value.text === '' ? pivotCaptions.blank() : value.text
    shape.texts.draw(renderer, workbook, text, box, { font: format?.font })
    renderer.setTransformMatrix(shape.transform)
    renderer.setIntegerGrid(true)
    const border = styleBorder(workbook, slicer.style, element)
    drawFrame(renderer, workbook, border, box, [LineAlignment.After, LineAlignment.Before])
  }
  renderer.restoreState()
}
