import type { BinaryStreamReader } from '../base/binary-stream-reader'
import { runWithoutHistory } from '../base/history/run-without-history'
import { registerObjectClass } from '../base/history/zyl-dfh'
import type { MemoryStream } from '../base/memory-stream'
import type { DrawingCopyOptions } from '../drawing/objects/copy-options'
import { shapeFields } from '../drawing/objects/drawing-props'
import { setXfrmWithDefaults } from '../drawing/objects/drawing-size'
import { hasFrame, hasGroupFrame } from '../drawing/objects/drawing-transform'
import type { DrawingKind, GraphicObjectBase } from '../drawing/objects/graphic-object-base'
import { Shape } from '../drawing/objects/shape/shape'
import { CShapeGroup } from '../drawing/objects/shape/shape-group'
import { arrange } from './arrange'
import { CSmartArtDrawingGroup } from './drawing-part'
import { syncSmartArtFontSizes } from './font-sizes'
import { watchMembers } from './member-changes'
import { isImagePlaceholder } from './model/presentation-properties'
import { SmartArtDFH } from './model/smartart-dfh'
import { updatePlaceholderTexts } from './prompts'
import { getRelationMaps } from './relation-maps'
import { CSmartArtProps } from './smartart-props'

const nothing = new CSmartArtProps().share()

/**
 * A diagram that arranges its own shapes. It is drawn and selected like a group whose only member is the drawing part
 * with the shapes. Its data is in `art`, and is changed through `smartArtFields`.
 */
export class CSmartArtDrawing extends CShapeGroup {
  override get kind(): DrawingKind {
    return 'smartArt'
  }

  override get classNumber(): number {
    return SmartArtDFH.Drawing
  }

  art = nothing

  /** The part with the shapes. Undefined if the diagram has never been laid out, as in some files. */
  get drawingPart(): CSmartArtDrawingGroup | undefined {
    const [first] = this.spTree
    return first instanceof CSmartArtDrawingGroup ? first : undefined
  }

  override copy(options?: DrawingCopyOptions): CSmartArtDrawing {
    const copy = this.copyInto(new CSmartArtDrawing(), options)
    copy.art = this.art
    return copy
  }

  /** Whether the diagram has been shown. Missing shapes are only created when it is shown for the first time. */
  private isShown = false

  override recalculate(): void {
    if (this.staleParts !== 0 && !this.deleted) {
      if (!this.isShown && !this.drawingPart) this.drawFirst()
      this.isShown = true
      updatePlaceholderTexts(this)
    }
    super.recalculate()
  }

  /**
   * Creates the shapes of a diagram that has none in its file. Nothing is recorded, because they follow from the data
   * and don't change the document.
   */
  private drawFirst(): void {
    this.isShown = true
    runWithoutHistory(() => {
      if (arrange(this)) syncSmartArtFontSizes(this, new Set())
    })
  }

  override isPicturePlace({ props }: GraphicObjectBase): boolean {
    const model = this.art.dataPart?.dataModel
    return model !== undefined && isImagePlaceholder(getRelationMaps(model).points.get(props.modelId ?? '')?.prSet)
  }

  override watchMembers(): (() => void) | undefined {
    return watchMembers(this)
  }

  override onThemeFontsChanged(): void {
    const shapes = this.drawingPart?.allDrawings.filter(member => member instanceof Shape) ?? []
    syncSmartArtFontSizes(this, new Set(shapes))
  }

  override writeRecord(stream: MemoryStream): void {
    super.writeRecord(stream)
    this.art.write(stream)
  }

  override readRecord(stream: BinaryStreamReader): void {
    super.readRecord(stream)
    this.art = new CSmartArtProps().read(stream).share()
  }
}

registerObjectClass(SmartArtDFH.Drawing, id => new CSmartArtDrawing(id))

/**
 * Adds frames that files leave out: the coordinate space of the members, and often the frame of the drawing part, which
 * is as large as the diagram.
 */
export function completeFrames(drawing: CSmartArtDrawing): void {
  const { xfrm } = drawing.props.spPr
  if (hasFrame(xfrm) && !hasGroupFrame(xfrm)) setXfrmWithDefaults(drawing, xfrm)
  const { drawingPart: part } = drawing
  if (!part || hasGroupFrame(part.props.spPr.xfrm)) return
  const { extX, extY } = drawing.getFrame()
  const frame = Object.assign(part.props.spPr.xfrm.copy(), { offX: 0, offY: 0, extX, extY })
  shapeFields.xfrm.set(part, Object.assign(frame, { chOffX: 0, chOffY: 0, chExtX: extX, chExtY: extY }))
}
