import { createGuid } from '../../../base/guid'
import type { FillBox } from '../../../graphics/renderer-base'
import { CFillSpec, CPictureFillSpec, CStretch, noFill } from '../../format/fills'
import { CLineSpec } from '../../format/lines'
import { CMediaRecord, CNonVisualProps, CNvApplicationProps } from '../../format/non-visual-properties'
import { CShapeProps } from '../../format/shape-properties'
import type { CSignatureLine } from '../../format/signature-line'
import { CTransform2D } from '../../format/transform'
import { setLock } from '../../objects/drawing-locks'
import type { DrawingParent } from '../../objects/drawing-parent'
import { CDrawingProps, drawingFields } from '../../objects/drawing-props'
import { setBlipFill } from '../../objects/picture/picture-fill-changes'
import { CPictureShape } from '../../objects/picture/picture-shape'
import { presetGeometry } from '../../geometry/preset-geometries'
import { Shape } from '../../objects/shape/shape'

/** Types of media records in files, for pictures with sound or film. */
const MediaType = { First: 7, Second: 8 } as const

/** Returns a fill that stretches a picture over the whole drawing. */
function stretchedPicture(imageId: string): CPictureFillSpec {
  return new CPictureFillSpec({ rasterImageId: imageId, stretch: new CStretch() })
}

function boxProps({ x, y, width, height }: FillBox): CShapeProps {
  return new CShapeProps({
    geometry: presetGeometry('rect'),
    xfrm: new CTransform2D({ offX: x, offY: y, extX: width, extY: height }),
  })
}

/**
 * Makes a new drawing show a picture in a box, in mm. `media` can contain the address of a film or a sound that the
 * picture stands for. If there are two, the first one is used.
 */
export function fillPictureShape(
  picture: CPictureShape,
  imageId: string,
  box: FillBox,
  media: { readonly first?: string | undefined; readonly second?: string | undefined } = {},
): void {
  const { first, second } = media
  const address = first ?? second
  const record =
    address === undefined
      ? undefined
      : new CMediaRecord({
          type: first === undefined ? MediaType.Second : MediaType.First,
          fileName: `maskFile.${extensionOf(address)}`,
        })
  drawingFields.spPr.set(picture, boxProps(box))
  setBlipFill(picture, stretchedPicture(imageId))
  drawingFields.nonVisual.set(picture, new CNonVisualProps({ nvPr: new CNvApplicationProps({ media: record }) }))
  setLock(picture, 'noChangeAspect', true)
  drawingFields.deleted.set(picture, false)
}

/** Creates a picture that isn't on a page yet. Its size is in mm. */
export function createPicture(imageId: string, width: number, height: number): CPictureShape {
  const picture = new CPictureShape()
  fillPictureShape(picture, imageId, { x: 0, y: 0, width, height })
  return picture
}

function extensionOf(address: string): string {
  const [path = ''] = address.split(/[?#]/)
  return path.slice(path.lastIndexOf('.') + 1)
}

/** Default width and height of a signature line, in mm. */
const signatureSize = 50.8

interface SignatureLook {
  readonly width?: number | undefined
  readonly height?: number | undefined
  /** Address of a picture that shows the signature line. */
  readonly imageAddress?: string | undefined
}

/** Creates a shape that asks for a signature. The caller must add it to the page. */
export function createSignatureLineShape(
  settings: Readonly<CSignatureLine>,
  sheet: DrawingParent | undefined,
  { width, height, imageAddress = '' }: SignatureLook = {},
): Shape {
  const hasSize = Number.isFinite(width) && Number.isFinite(height)
  const [extX = 0, extY = 0] = hasSize ? [width, height] : [signatureSize, signatureSize]
  const spPr = boxProps({ x: 0, y: 0, width: extX, height: extY })
  spPr.fill = imageAddress === '' ? noFill() : new CFillSpec({ fill: stretchedPicture(imageAddress) })
  spPr.ln = new CLineSpec({ fill: noFill() })
  const signatureLine = settings.copy()
  signatureLine.id = createGuid()
  const shape = new Shape()
  shape.props = new CDrawingProps({ spPr, signatureLine, parent: sheet, deleted: false }).share()
  return shape
}
