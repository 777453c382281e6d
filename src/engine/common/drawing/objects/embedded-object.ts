import { registerObjectClass } from '../../base/history/zyl-dfh'
import { imageAddress } from '../../images/image-addresses'
import { imageLoader } from '../../images/image-loader'
import { CPictureFillSpec } from '../format/fills'
import { nearlyEqual } from '../format/rotation'
import { copyDrawingProps, type DrawingCopyOptions } from './copy-options'
import { DrawingObjectDFH } from './drawing-object-dfh'
import { CDrawingProps, CPixelSize, drawingFields, locks, OleType, transformFields } from './drawing-props'
import type { DrawingKind } from './graphic-object-base'
import { setBlipFill } from './picture/picture-fill-changes'
import { CPictureShape } from './picture/picture-shape'

/** Data that the host needs to open an embedded object in its editor. Sizes are in mm, those with `Pix` in pixels. */
interface EmbeddedObjectData {
  readonly Data: string | undefined
  readonly ApplicationId: string | undefined
  readonly ImageData: string
  readonly Width: number
  readonly Height: number
  readonly WidthPix: number | undefined
  readonly HeightPix: number | undefined
  readonly InternalId: string
  readonly ParaDrawingId: string
}

/** Changes that the editor of an embedded object returns. Sizes are in mm, those with `pixel` in pixels. */
interface EmbeddedObjectUpdate {
  readonly data?: string | Uint8Array
  readonly imageUrl?: string
  readonly width?: number
  readonly height?: number
  readonly pixelWidth: number
  readonly pixelHeight: number
}

/** Embedded document, workbook or equation, shown as a picture. */
export class CEmbeddedObjectShape extends CPictureShape {
  override get kind(): DrawingKind {
    return 'embeddedObject'
  }

  override get classNumber(): number {
    return DrawingObjectDFH.EmbeddedObject
  }

  override get canBeWatermark(): boolean {
    return false
  }

  /** Returns a copy without the locks and without the settings that apply to the sheet. */
  override copy(options?: DrawingCopyOptions): CEmbeddedObjectShape {
    const copy = new CEmbeddedObjectShape()
    copyDrawingProps(this, copy, options)
    const props = copy.props.copy()
    props.clientData = new CDrawingProps().clientData
    props.fLocksText = undefined
    props.binaryData = props.binaryData?.length ? props.binaryData.slice() : undefined
    props.equation = props.equation?.copy()
    copy.props = props.share()
    locks.put(copy, undefined)
    return copy
  }

  /** Sets new data and a new picture. An equation keeps its picture and size, because it is drawn from its data. */
  update({ data, imageUrl, width, height, pixelWidth, pixelHeight }: EmbeddedObjectUpdate): void {
    if (typeof data === 'string') drawingFields.data.set(this, data)
    else if (data) drawingFields.binaryData.set(this, data)
    const { oleType, blipFill } = this.props
    if (oleType === OleType.formula) return

    if (imageUrl !== undefined && imageUrl !== blipFill?.rasterImageId) {
      const fill = blipFill?.copy() ?? new CPictureFillSpec()
      fill.rasterImageId = imageUrl
      // Unread records may describe another format of the old picture.
      fill.unread = undefined
      setBlipFill(this, fill)
    }
    drawingFields.pixelSize.set(this, new CPixelSize({ width: pixelWidth, height: pixelHeight }))
    const natural = imageLoader.getNaturalSize(this.props.blipFill?.rasterImageId ?? '')
    const isSized = Number.isFinite(width) && Number.isFinite(height)
    const size = isSized ? { width: width ?? 0, height: height ?? 0 } : natural
    if (size) this.resize(size.width, size.height)
  }

  private resize(width: number, height: number): void {
    const { offX, offY, extX, extY } = this.props.spPr.xfrm
    if (offX === undefined) transformFields.offX.set(this, this.x)
    if (offY === undefined) transformFields.offY.set(this, this.y)
    if (extX !== undefined && extY !== undefined && nearlyEqual(extX, width) && nearlyEqual(extY, height)) return
    transformFields.extX.set(this, width)
    transformFields.extY.set(this, height)
    if (this.group) return
    this.drawingBase?.refreshFromTransform()
    this.parent?.onDrawingResized?.(this)
  }

  getHostData(): EmbeddedObjectData {
    const { data, applicationId, pixelSize, blipFill, spPr } = this.props
    const { parent } = this
    // The text only knows the size of a whole group, not that of its members.
    const extent = this.group ? undefined : parent?.extent
    return {
      Data: data,
      ApplicationId: applicationId,
      ImageData: imageAddress(blipFill?.rasterImageId ?? '') ?? '',
      Width: extent?.Width ?? spPr.xfrm.extX ?? 0,
      Height: extent?.Height ?? spPr.xfrm.extY ?? 0,
      WidthPix: pixelSize?.width,
      HeightPix: pixelSize?.height,
      InternalId: this.id,
      ParaDrawingId: parent?.drawingParentKind === 'text' ? parent.id : '',
    }
  }
}

registerObjectClass(DrawingObjectDFH.EmbeddedObject, id => new CEmbeddedObjectShape(id))
