/** Pages for the fill and the line of the selected drawings. Every choice is applied immediately. */
import { useEffect, useRef } from 'react'
import { c_oZylStrokeType } from '../../../../../../engine/common/base/constants/drawing-codes'
import { millimetresPerPoint } from '../../../../../../engine/common/base/constants/units'
import { zyl_CShapeProperty } from '../../../../../../engine/common/drawing/control/commands/interface-records'
import { zyl_CColor } from '../../../../../../engine/common/drawing/format/interface-colors'
import { zyl_CStroke } from '../../../../../../engine/common/drawing/format/stroke-conversion'
import { useServices } from '../../services/services-context'
import { Page, usePages } from '../../ui/pages'
import { Row, Rows, SliderRow } from '../../ui/rows'
import { ThemeColor } from '../../utils/theme-color'
import { ColorPage } from '../colors/color-page'
import { colorOfFill, fillOfColor } from './fill-colors'
import { type SelectedDrawings, useDrawingTexts, useSelectedDrawings } from './selected-drawings'

// Fill

export function FillPage() {
  const text = useDrawingTexts()
  const drawings = useSelectedDrawings()
  if (!drawings) return null
  const change = (color: zyl_CColor | undefined) => {
    const fill = fillOfColor(color)
    drawings.change({ ShapeProperties: Object.assign(new zyl_CShapeProperty(), { fill }) })
  }
  return (
    <ColorPage
      hasNone
      title={text('textFill')}
      getColor={() => colorOfFill(drawings.described.value.ShapeProperties?.fill)}
      onChange={change}
    />
  )
}

// Line

const { STROKE_NONE, STROKE_COLOR } = c_oZylStrokeType
/** Largest line width that the user can choose, in points. */
const widestLine = 12
/** Steps in which the user changes the line width, in points. */
const widthStep = 0.25
/** Width of a line that becomes visible because the user has chosen a colour, in points. */
const usualWidth = 1

function lineOf({ described }: SelectedDrawings): {
  readonly isVisible: boolean
  readonly color: zyl_CColor | undefined
  /** Line width in points, or 0 if there is no line. Undefined if the lines have different widths. */
  readonly width: number | undefined
} {
  const { type, color, width } = described.value.ShapeProperties?.stroke ?? {}
  const isVisible = type !== STROKE_NONE
  return { isVisible, color, width: isVisible ? width && width / millimetresPerPoint : 0 }
}

/** Changes the line of the selected drawings, or removes it if `line` is undefined. */
function changeLine(
  { change }: SelectedDrawings,
  line: { readonly color?: zyl_CColor | undefined; readonly width?: number } | undefined,
): void {
  const width = line?.width === undefined ? undefined : line.width * millimetresPerPoint
  const fields = line ? { type: STROKE_COLOR, color: line.color, width } : { type: STROKE_NONE }
  const stroke = Object.assign(new zyl_CStroke(), fields)
  change({ ShapeProperties: Object.assign(new zyl_CShapeProperty(), { stroke }) })
}

function LineColorPage() {
  const text = useDrawingTexts()
  const drawings = useSelectedDrawings()
  if (!drawings) return null
  const shownColor = () => {
    const { isVisible, color } = lineOf(drawings)
    return isVisible ? color && ThemeColor.getPaletteValue(color) : 'transparent'
  }
  const change = (color: zyl_CColor | undefined) =>
    changeLine(drawings, color && { color, ...(lineOf(drawings).width === 0 && { width: usualWidth }) })
  return <ColorPage hasNone title={text('textLineColor')} getColor={shownColor} onChange={change} />
}

export function LinePage() {
  const text = useDrawingTexts()
  const pages = usePages()
  const drawings = useSelectedDrawings()
  const { editorApi } = useServices()
  // The page may close while a finger is still on the slider.
  useEffect(() => () => editorApi.get()?.zyl_setPreviewPhase('off'), [editorApi])
  const lastColor = useRef<zyl_CColor>(undefined)
  if (!drawings) return null
  const { editor } = drawings
  const { isVisible, color, width } = lineOf(drawings)
  // Lines of different colours can't be removed here. If a finger passed 0 and went on, they would all be black.
  const min = isVisible && !color ? widthStep : 0
  const resize = (points: number) => {
    // A finger may pass 0 during a drag, which removes the line. The line's colour is kept for this case.
    if (isVisible) lastColor.current = color
    const newColor = isVisible ? undefined : (lastColor.current ?? new zyl_CColor())
    changeLine(drawings, points > 0 ? { width: points, color: newColor } : undefined)
  }
  return (
    <Page title={text('textLine')}>
      <Rows>
        <Row title={text('textLineColor')} opensPage onClick={() => pages.open(<LineColorPage />)} />
        <SliderRow
          title={text('textLineWidth')}
          displayValue={width === undefined ? '' : `${Math.round(width / widthStep) * widthStep} pt`}
          value={width ?? 0}
          min={min}
          max={widestLine}
          step={widthStep}
          onStart={() => editor.zyl_setPreviewPhase('start')}
          onMove={resize}
          onEnd={() => editor.zyl_setPreviewPhase('off')}
        />
      </Rows>
    </Page>
  )
}
