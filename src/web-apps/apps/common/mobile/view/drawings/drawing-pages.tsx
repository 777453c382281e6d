/** How selected shapes and pictures look. Everything changes at once. */
import { useEffect, useState } from 'react'
import { c_oZylFill, c_oZylStrokeType } from '../../../../../../engine/common/base/constants/drawing-codes'
import {
  type DrawingOrder,
  zyl_CFillSolid,
  zyl_CShapeFill,
  zyl_CShapeProperty,
} from '../../../../../../engine/common/drawing/control/interface-records'
import { zyl_CColor } from '../../../../../../engine/common/drawing/format/interface-colors'
import { zyl_CStroke } from '../../../../../../engine/common/drawing/format/stroke-conversion'
import { hasCommands } from '../../services/has-commands'
import { useServices } from '../../services/services-context'
import { TextButton } from '../../ui/buttons'
import { Page, usePages } from '../../ui/pages'
import { Row, Rows, SliderRow, TextRow } from '../../ui/rows'
import { type ColorValue, ThemeColor } from '../../utils/theme-color'
import { ColorPage } from '../colors/color-page'
import { ShapeGallery } from '../shape-gallery'
import { type PictureReplacementCommands, type SelectedDrawings, useSelectedDrawings } from './selected-drawings'

/**
 * Stroke widths are millimetres in the engine and points on these pages. 1 pt is about 0.353 mm,
 * so the widest line of 12 pt is sent as about 4.23 mm.
 */
const millimetresPerPoint = 25.4 / 72

function useTexts(): (name: string) => string {
  const { translation } = useServices()
  return name => translation.t(`Drawings.${name}`)
}

/**
 * A missing colour stays undefined, which means that no single colour is known. That differs from
 * "transparent", which the functions below use for an explicit absence.
 */
const colorValue = (color: zyl_CColor | undefined): ColorValue =>
  color && ThemeColor.colorValue2EffectId(ThemeColor.getHexColor(color.r, color.g, color.b))

/**
 * Describes a change by setting the given fields on a new record. The present values of the
 * drawings are not copied into it, so a change of the line carries no fill.
 */
const shapeWith = (fields: Partial<zyl_CShapeProperty>) => ({
  ShapeProperties: Object.assign(new zyl_CShapeProperty(), fields),
})

// Fill

const fillOf = (color: zyl_CColor | undefined): zyl_CShapeFill =>
  color
    ? Object.assign(new zyl_CShapeFill(), {
        type: c_oZylFill.FILL_TYPE_SOLID,
        fill: Object.assign(new zyl_CFillSolid(), { color }),
      })
    : Object.assign(new zyl_CShapeFill(), { type: c_oZylFill.FILL_TYPE_NOFILL })

/**
 * There are three outcomes: "transparent" for an explicit absence of fill, a colour for a solid
 * fill, and undefined for another kind of fill or a missing record.
 */
function shownFill({ described }: SelectedDrawings): ColorValue {
  const { fill } = described.value.ShapeProperties ?? {}
  if (fill?.type === c_oZylFill.FILL_TYPE_NOFILL) return 'transparent'
  return fill?.fill instanceof zyl_CFillSolid ? colorValue(fill.fill.color) : undefined
}

/**
 * The page asks for the selection itself, because props would stay as they were when pages.open
 * received the element.
 */
function FillPage() {
  const text = useTexts()
  const drawings = useSelectedDrawings()
  if (!drawings) return null
  return (
    <ColorPage
      hasNone
      title={text('textFill')}
      getColor={() => shownFill(drawings)}
      onChange={color => drawings.change(shapeWith({ fill: fillOf(color) }))}
    />
  )
}

// Line

const { STROKE_NONE, STROKE_COLOR } = c_oZylStrokeType
/** In points. */
const widestLine = 12
/**
 * In points, for a line that gets a colour while its width is 0.
 */
const usualWidth = 1

const strokeWith = (fields: Partial<zyl_CStroke>) => shapeWith({ stroke: Object.assign(new zyl_CStroke(), fields) })

/**
 * Converts the width to points. An unknown width also becomes 0, so only the colour "transparent"
 * tells that the line is switched off.
 */
function shownLine({ described }: SelectedDrawings): { readonly color: ColorValue; readonly width: number } {
  const { type, color, width } = described.value.ShapeProperties?.stroke ?? {}
  if (type === STROKE_NONE) return { color: 'transparent', width: 0 }
  return { color: colorValue(color), width: (width ?? 0) / millimetresPerPoint }
}

function LineColorPage() {
  const text = useTexts()
  const drawings = useSelectedDrawings()
  if (!drawings) return null
  const change = (color: zyl_CColor | undefined) => {
    const { width } = shownLine(drawings)
    // A colour alone would give a line of width 0 no width, so 1 pt goes with it, about 0.353 mm.
    // For a line of 3 pt no width is sent, only the type and the colour.
    const line = width > 0 ? {} : { width: usualWidth * millimetresPerPoint }
    drawings.change(strokeWith(color ? { type: STROKE_COLOR, color, ...line } : { type: STROKE_NONE }))
  }
  return (
    <ColorPage hasNone title={text('textLineColor')} getColor={() => shownLine(drawings).color} onChange={change} />
  )
}

function LinePage() {
  const text = useTexts()
  const pages = usePages()
  const drawings = useSelectedDrawings()
  const { editorApi } = useServices()
  // The page may close under the finger.
  useEffect(() => () => editorApi.get()?.zyl_setPreviewPhase('off'), [editorApi])
  if (!drawings) return null
  const { editor, change } = drawings
  const line = shownLine(drawings)
  // Runs for each move of the slider. 0 switches the line off instead of sending a width of 0,
  // while the smallest step, 0.25 pt, is sent as about 0.088 mm.
  const apply = (points: number) => {
    // A line that was switched off has no colour to keep, so a new one is sent with the width.
    // Otherwise this is false, and spreading false adds no field, so the change does not mention
    // the colour.
    const hadNone = line.color === 'transparent' && { color: new zyl_CColor() }
    change(
      strokeWith(
        points > 0 ? { type: STROKE_COLOR, width: points * millimetresPerPoint, ...hadNone } : { type: STROKE_NONE },
      ),
    )
  }
  // The text is rounded to quarters, like the steps of the slider, but the slider gets the exact
  // width. A line of 0.8 mm is about 2.27 pt and reads "2.25 pt".
  return (
    <Page title={text('textLine')}>
      <Rows>
        <Row title={text('textLineColor')} opensPage onClick={() => pages.open(<LineColorPage />)} />
        <SliderRow
          title={text('textLineWidth')}
          displayValue={`${Math.round(line.width * 4) / 4} pt`}
          value={line.width}
          max={widestLine}
          step={0.25}
          onStart={() => editor.zyl_setPreviewPhase('start')}
          onMove={apply}
          onEnd={() => editor.zyl_setPreviewPhase('off')}
        />
      </Rows>
    </Page>
  )
}

// The rest

const orders: readonly (readonly [order: DrawingOrder, title: string])[] = [
  ['front', 'textBringToFront'],
  ['forward', 'textBringForward'],
  ['backward', 'textSendBackward'],
  ['back', 'textSendToBack'],
]

function ShapePage() {
  const text = useTexts()
  const { back } = usePages()
  const drawings = useSelectedDrawings()
  // If the selection is gone by now, nothing changes, but the page still closes.
  const choose = (type: string) => {
    drawings?.change(shapeWith({ type }))
    back()
  }
  return (
    <Page title={text('textReplace')}>
      <ShapeGallery onChoose={choose} />
    </Page>
  )
}

function PictureAddressPage({ onChoose }: { readonly onChoose: (address: string) => void }) {
  const text = useTexts()
  const { back } = usePages()
  const [typed, setTyped] = useState('')
  // Spaces around a pasted address are left out of both the check and the result, while the field
  // keeps them. An empty text or a relative address such as "a.png" cannot be parsed without a
  // base, so the button stays disabled.
  const address = typed.trim()
  const choose = () => {
    onChoose(address)
    back()
  }
  return (
    <Page title={text('textReplace')}>
      <Rows>
        <TextRow title={text('textPictureAddress')} inputMode="url" value={typed} onChange={setTyped} />
      </Rows>
      <div className="page-buttons">
        <TextButton isMain text={text('textReplace')} isDisabled={!URL.canParse(address)} onClick={choose} />
      </div>
    </Page>
  )
}

/** For selected shapes and pictures. */
export function DrawingTab() {
  const text = useTexts()
  const pages = usePages()
  const { mainPanels } = useServices()
  const drawings = useSelectedDrawings()
  if (!drawings) return null
  const { described, editor, change } = drawings
  const isPicture = described.kind === 'image'
  // Only an explicit true locks the drawings; a missing value does not. The lock disables every
  // row of this tab, including the order and the deletion.
  const isLocked = described.value.Locked === true
  // The library row calls this without an address, through its own function, so that no argument
  // of a click can be taken for one. In an editor without the command, nothing happens.
  const replacePicture = (address?: string) => {
    if (hasCommands<PictureReplacementCommands>(editor, 'zyl_replaceImage')) void editor.zyl_replaceImage(address)
  }
  // The options close before the drawings are removed, because this tab shows nothing without a
  // selection.
  const remove = () => {
    mainPanels.closeOptions('edit')
    editor.zyl_removeSelectedDrawings()
  }
  return (
    <>
      <Rows>
        {!isPicture && (
          <Row title={text('textFill')} opensPage isDisabled={isLocked} onClick={() => pages.open(<FillPage />)} />
        )}
        <Row title={text('textLine')} opensPage isDisabled={isLocked} onClick={() => pages.open(<LinePage />)} />
        {isPicture ? (
          <>
            <Row title={text('textReplaceFromLibrary')} isDisabled={isLocked} onClick={() => replacePicture()} />
            <Row
              title={text('textReplaceFromAddress')}
              opensPage
              isDisabled={isLocked}
              onClick={() => pages.open(<PictureAddressPage onChoose={replacePicture} />)}
            />
          </>
        ) : (
          <Row title={text('textReplace')} opensPage isDisabled={isLocked} onClick={() => pages.open(<ShapePage />)} />
        )}
      </Rows>
      <Rows>
        {orders.map(([order, title]) => (
          <Row key={order} title={text(title)} isDisabled={isLocked} onClick={() => change({ Order: order })} />
        ))}
      </Rows>
      <Rows>
        <Row title={text('textDelete')} isDisabled={isLocked} onClick={remove} />
      </Rows>
    </>
  )
}
