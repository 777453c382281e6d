import {
  PlaceholderOrientation,
  PlaceholderType,
  TextAnchor,
  TextAutofit,
  VerticalText,
} from '../../common/base/constants/drawing-codes'
import {
  CNonVisualProps,
  CNvApplicationProps,
  CNvCommonProps,
  CPlaceholder,
} from '../../common/drawing/format/non-visual-properties'
import { CShapeProps } from '../../common/drawing/format/shape-properties'
import { CTextAutofit, CTextBodyProps } from '../../common/drawing/format/text-body-properties'
import { CTransform2D } from '../../common/drawing/format/transform'
import { presetGeometry } from '../../common/drawing/geometry/preset-geometries'
import { setLock } from '../../common/drawing/objects/drawing-locks'
import { CDrawingProps } from '../../common/drawing/objects/drawing-props'
import { Shape } from '../../common/drawing/objects/shape/shape'
import { createShapeText } from '../../common/drawing/objects/shape/shape-copy'
import { CShapeTextBody, CShapeTextBodyProps } from '../../common/drawing/shape-text/shape-text-body'
import type { CShapeTextContent } from '../../common/drawing/shape-text/shape-text-content'
import type { FillBox } from '../../common/graphics/renderer-base'
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import type { CTextListStyle } from '../../word/text/styles/text-list-style'
import { createSlideField } from './slide-fields'
import type { PageSize } from './slide-page'

const { body, chart, clipArt, ctrTitle, dgm, dt, ftr, hdr, media, obj, pic, sldImg, sldNum, subTitle, tbl, title } =
  PlaceholderType

const names: { readonly [Type in PlaceholderType]: string } = {
  [body]: 'Text Placeholder',
  [chart]: 'Chart Placeholder',
  [clipArt]: 'Picture Placeholder',
  [ctrTitle]: 'Title',
  [dgm]: 'Diagram Placeholder',
  [dt]: 'Date Placeholder',
  [ftr]: 'Footer Placeholder',
  [hdr]: 'Header Placeholder',
  [media]: 'Media Placeholder',
  [obj]: 'Content Placeholder',
  [pic]: 'Picture Placeholder',
  [sldImg]: 'Slide Image Placeholder',
  [sldNum]: 'Slide Number Placeholder',
  [subTitle]: 'Subtitle',
  [tbl]: 'Table Placeholder',
  [title]: 'Title',
}

export interface PlaceholderLook {
  readonly idx?: string
  /** Position and size in mm. If they are missing, the placeholder has those of its layout or master. */
  readonly box?: FillBox | undefined
  readonly anchor?: TextAnchor
  readonly lstStyle?: Readonly<CTextListStyle> | undefined
  readonly isVertical?: boolean
  /** Whether the text shrinks if it does not fit. */
  readonly shrinks?: boolean
}

/** Creates an empty placeholder that is not on a page yet. */
export function createPlaceholder(
  type: PlaceholderType,
  { idx, box, anchor, lstStyle, isVertical = false, shrinks = false }: PlaceholderLook = {},
): Shape {
  const orient = isVertical ? PlaceholderOrientation.vert : undefined
  const spPr = new CShapeProps()
  if (box) {
    const { x: offX, y: offY, width: extX, height: extY } = box
    spPr.xfrm = new CTransform2D({ offX, offY, extX, extY })
    spPr.geometry = presetGeometry('rect')
  }
  const bodyPr = new CTextBodyProps({ anchor })
  if (isVertical) bodyPr.vert = VerticalText.eaVert
  if (shrinks) bodyPr.textFit = new CTextAutofit({ type: TextAutofit.normAutofit })
  const shape = new Shape()
  shape.props = new CDrawingProps({
    spPr,
    nonVisual: new CNonVisualProps({
      cNvPr: new CNvCommonProps({ name: names[type] }),
      // Placeholders for any content have no type in files.
      nvPr: new CNvApplicationProps({ ph: new CPlaceholder({ type: type === obj ? undefined : type, idx, orient }) }),
    }),
    txBody: new CShapeTextBody(new CShapeTextBodyProps({ bodyPr, lstStyle, content: fieldFor(type) })),
    deleted: false,
  }).share()
  runWithoutHistory(() => setLock(shape, 'noGrp', true))
  shape.adoptText()
  return shape
}

/** Returns the text of date and number placeholders: a field that is kept up to date. Undefined for other types. */
function fieldFor(type: PlaceholderType): CShapeTextContent | undefined {
  const kind = type === sldNum ? 'slidenum' : type === dt ? 'datetime1' : undefined
  if (kind === undefined) return undefined
  return createShapeText(text => {
    const paragraph = text.createParagraph()
    paragraph.fill([createSlideField(kind)])
    return [paragraph]
  })
}

/** The slide size, in mm, for which the boxes of new placeholders are given. */
export const designSize: PageSize = { width: 338.666_666_666_666_7, height: 190.5 }

/** Scales a box from slides of the `designSize` to slides of another size. */
export function scaleBox({ x, y, width, height }: FillBox, size: PageSize): FillBox {
  const across = size.width / designSize.width
  const down = size.height / designSize.height
  return { x: x * across, y: y * down, width: width * across, height: height * down }
}

/** Boxes of new placeholders, in mm on slides of the `designSize`. */
export const placeholderBoxes = {
  title: { x: 24, y: 12, width: 290.67, height: 30 },
  body: { x: 24, y: 50, width: 290.67, height: 118 },
  dt: { x: 24, y: 176, width: 76, height: 10 },
  ftr: { x: 112, y: 176, width: 114.67, height: 10 },
  sldNum: { x: 238.67, y: 176, width: 76, height: 10 },
} as const satisfies { readonly [name: string]: FillBox }

const boxByType: { readonly [type: number]: FillBox } = {
  [title]: placeholderBoxes.title,
  [ctrTitle]: placeholderBoxes.title,
  [dt]: placeholderBoxes.dt,
  [ftr]: placeholderBoxes.ftr,
  [hdr]: placeholderBoxes.dt,
  [sldNum]: placeholderBoxes.sldNum,
}

/** Creates a placeholder for a layout or master, at the usual position for its type. */
export function createDefaultPlaceholder(type: PlaceholderType, isVertical: boolean, size: PageSize): Shape {
  const box = scaleBox(boxByType[type] ?? placeholderBoxes.body, size)
  const anchor = type === title || type === ctrTitle ? TextAnchor.ctr : TextAnchor.t
  return createPlaceholder(type, { box, anchor, isVertical })
}
