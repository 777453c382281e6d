import type { BinaryStreamReader } from '../../common/base/binary-stream-reader'
import type { PlaceholderType } from '../../common/base/constants/drawing-codes'
import type { UserColor } from '../../common/base/history/change'
import { RecordedList } from '../../common/base/history/content-change'
import { history } from '../../common/base/history/history'
import type { SharedSource } from '../../common/base/history/recalc-data'
import type { MemoryStream } from '../../common/base/memory-stream'
import { objectRegistry, type RegisteredObject } from '../../common/base/object-registry'
import { platform } from '../../common/base/platform'
import { reference } from '../../common/base/records/records'
import { getTextTargetDrawing } from '../../common/drawing/control/text-target'
import { defaultColorMap, type CColorMapping } from '../../common/drawing/format/color-mapping'
import type { ColorContext } from '../../common/drawing/format/colors'
import type { CFillSpec } from '../../common/drawing/format/fills'
import { CFormatObjectBase } from '../../common/drawing/format/format-object-base'
import type { CPlaceholder } from '../../common/drawing/format/non-visual-properties'
import type { CDrawingTheme } from '../../common/drawing/format/theme'
import type { DrawingParent } from '../../common/drawing/objects/drawing-parent'
import { drawingFields } from '../../common/drawing/objects/drawing-props'
import { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { Shape } from '../../common/drawing/objects/shape'
import type { Point } from '../../common/graphics/matrix-2d'
import type { ViewPort } from '../../common/page/view-port'
import { type ChangedPart, joinParts } from '../../word/blocks/typed-lines'
import type { CTextListStyle } from '../../word/text/styles/text-list-style'
import { CSlideComment } from './comments/slide-comment'
import { CSlidePageProps } from './page-props'
import { renewPrompts } from './placeholder-prompts'
import { hasSingleBody } from './placeholders'
import type { CPresentation } from './presentation'
import { calculateBackground } from './slide-background'
import { SlideDFH } from './slide-dfh'
import type { SlideDrawings } from './slide-drawings'

/** Width and height in mm. */
export interface PageSize {
  readonly width: number
  readonly height: number
}

/** What others may have taken from a page: how all of their drawings look, or what stands behind them and in placeholders. */
type SharedPart = 'content' | 'drawings'

const noProps = new CSlidePageProps().share()

/**
 * A slide, a layout, a master, or a page of notes with its master: drawings from back to front, over a background. What it holds
 * stands in `props`, which `pageFields` change.
 */
export abstract class SlidePage
  extends CFormatObjectBase<CSlidePageProps>
  implements DrawingParent, SharedSource<SharedPart>
{
  abstract readonly drawingParentKind: 'slide' | 'layout' | 'master' | 'notes' | 'notesMaster'
  /** Undefined for pages that stand in none yet. */
  abstract readonly presentation: CPresentation | undefined
  abstract readonly size: PageSize
  /** The nearest theme. */
  abstract readonly theme: CDrawingTheme | undefined
  /** From which the page takes what it does not say itself: the layout of a slide, the master of a layout. */
  abstract readonly placeholderSource: SlidePage | undefined

  /** Drawings know one page. */
  readonly page = 0
  readonly drawings: GraphicObjectBase[] = []
  /** Only slides have some. `commentList` changes them. */
  readonly slideComments: CSlideComment[] = []
  currentComment: CSlideComment | undefined = undefined
  /** Where the next comment stands, in mm. */
  nextComment: Readonly<Point> = { x: 0, y: 0 }
  /** Those that changes have marked, and nobody has laid out since. */
  readonly changedDrawings = new Set<GraphicObjectBase>()
  /** What looks different since the view has heard of the page. */
  private changedPart: ChangedPart | undefined = 'all'
  /** Drawings that other users have added meanwhile, with the colours of these. */
  readonly changeMarks = new Map<GraphicObjectBase, UserColor>()
  /** Who selects and drags the drawings; made when somebody asks (`drawingsOn`). */
  control: SlideDrawings | undefined = undefined
  /** The address of a small picture, gone with the next change. */
  thumbnail: string | undefined = undefined
  private isDeriving = false
  private knownContext: ColorContext = {}
  private knownBackground: Readonly<CFillSpec> | undefined = undefined

  constructor(props: Readonly<CSlidePageProps> = noProps, id?: string) {
    super(props, id)
  }

  // What drawings ask

  get colorContext(): ColorContext {
    const { theme, colorMap: mapping, knownContext } = this
    // The same as long as it says the same: drawings share what they have calculated with it.
    if (knownContext.theme !== theme || knownContext.mapping !== mapping) this.knownContext = { theme, mapping }
    return this.knownContext
  }

  get colorMap(): Readonly<CColorMapping> {
    return this.props.clrMap ?? this.placeholderSource?.colorMap ?? defaultColorMap
  }

  get backgroundFill(): Readonly<CFillSpec> {
    return (this.knownBackground ??= calculateBackground(this))
  }

  get document(): CPresentation | undefined {
    return this.presentation
  }

  get viewPort(): ViewPort | undefined {
    return this.presentation?.view?.getViewPort(this)
  }

  isTextTarget(drawing: GraphicObjectBase): boolean {
    return this.control !== undefined && getTextTargetDrawing(this.control.controller) === drawing
  }

  isSingleBody(drawing: GraphicObjectBase): boolean {
    return hasSingleBody(this.drawings, drawing)
  }

  findPlaceholder?(placeholder: Readonly<CPlaceholder>, isSingleBody: boolean): GraphicObjectBase | undefined
  getTextStyle?(type: PlaceholderType | undefined): Readonly<CTextListStyle> | undefined

  // Changes. They mark at once, also in undo and redo

  /** Pages that take something from this one. */
  protected getUsers(): Iterable<SlidePage> {
    return []
  }

  onDrawingChanged(drawing: GraphicObjectBase): void {
    this.changedDrawings.add(drawing)
    // Shapes say themselves what has changed (`onShapeRecalculated`).
    if (!(drawing instanceof Shape)) this.changedPart = 'all'
    this.mark('drawings')
  }

  /** The page looks different, though its drawings are the same. */
  onLookChanged(): void {
    this.changedPart = 'all'
    this.mark('drawings')
  }

  /** Colours, fonts, the background or what placeholders follow are others now. */
  onContentChanged(): void {
    this.knownBackground = undefined
    this.changedPart = 'all'
    for (const drawing of this.drawings) drawing.onParentChanged()
    this.mark('content')
  }

  /** What is marked in text, or stands around the drawings. Small pictures have none of it. */
  onMarksChanged(): void {
    this.changedPart = 'all'
    this.presentation?.changedPages.add(this)
  }

  /** What the icons show. */
  onCommentsChanged(): void {
    this.onMarksChanged()
    this.presentation?.onCommentsChanged()
  }

  /** A shape has been brought up to date, and looks different there. */
  onShapeRecalculated(part: ChangedPart | undefined): void {
    this.changedPart = joinParts(this.changedPart, part)
  }

  /** What the view has to draw again. What is not laid out yet can be anywhere. */
  takeChangedPart(): ChangedPart {
    const { changedPart = 'all', changedDrawings } = this
    this.changedPart = undefined
    return changedDrawings.size > 0 ? 'all' : changedPart
  }

  /** The theme has changed. It tells all pages itself. */
  refreshAllContents(): void {
    this.onContentChanged()
  }

  /** Runs a step that writes what follows from elsewhere, such as the number of a slide: it is no change, and nobody hears of it. */
  derive<Result>(step: () => Result): Result {
    this.isDeriving = true
    try {
      return step()
    } finally {
      this.isDeriving = false
    }
  }

  private mark(part: SharedPart): void {
    if (this.isDeriving) return
    this.thumbnail = undefined
    const { presentation } = this
    presentation?.changedPages.add(this)
    presentation?.links.noteChange(this)
    // While derived things are marked, every user is reached from the page that has changed itself.
    if (history.recalcData.isCollecting) history.recalcData.addSource(this, part)
  }

  markUsers(parts: ReadonlySet<SharedPart>): void {
    for (const user of this.getUsers()) {
      if (parts.has('content')) user.onContentChanged()
      else user.onPlaceholdersChanged()
    }
  }

  /** Those here follow others now, or these have changed. */
  onPlaceholdersChanged(): void {
    for (const drawing of this.drawings) if (drawing.props.nonVisual.nvPr.ph) drawing.onParentChanged()
    this.onLookChanged()
  }

  /** Of slides. */
  onNotesReplaced?(): void

  /** Brings up to date what changes have marked. With a `time` in ms, it may end before: false when that was used up. */
  layOut(time = Infinity): boolean {
    const { changedDrawings } = this
    if (changedDrawings.size === 0) return true
    this.placeholderSource?.layOutForOthers()
    renewPrompts(this, changedDrawings)
    const end = platform.elapsed() + time
    for (const drawing of [...changedDrawings]) {
      changedDrawings.delete(drawing)
      drawing.recalculate()
      if (platform.elapsed() > end) return false
    }
    return true
  }

  /** The same for what other pages show of this one: all but its placeholders. Of these they only follow what is set. */
  layOutForOthers(): void {
    this.placeholderSource?.layOutForOthers()
    for (const drawing of [...this.changedDrawings]) {
      if (drawing.props.nonVisual.nvPr.ph) {
        // They wait until somebody looks at this page, and tell of their next change all the same.
        drawing.isAnnounced = false
        continue
      }
      this.changedDrawings.delete(drawing)
      drawing.recalculate()
    }
  }

  // What other instances get of a new page

  override writeRecord(stream: MemoryStream): void {
    super.writeRecord(stream)
    objectRegistry.writeReferences(stream, this.drawings)
    objectRegistry.writeReferences(stream, this.slideComments)
  }

  override readRecord(stream: BinaryStreamReader): void {
    super.readRecord(stream)
    for (const drawing of objectRegistry.readReferences(stream)) {
      if (!isDrawing(drawing) || drawing.group || this.drawings.includes(drawing)) continue
      this.drawings.push(drawing)
      drawingFields.parent.put(drawing, this)
    }
    for (const comment of objectRegistry.readReferences(stream)) {
      if (!(comment instanceof CSlideComment) || this.slideComments.includes(comment)) continue
      comment.holder = this
      this.slideComments.push(comment)
    }
  }
}

const isDrawing = (object: RegisteredObject): object is GraphicObjectBase => object instanceof GraphicObjectBase

const drawingList = new RecordedList<SlidePage, GraphicObjectBase>({
  addType: SlideDFH.AddDrawings,
  removeType: SlideDFH.RemoveDrawings,
  isTarget: object => object instanceof SlidePage,
  items: page => page.drawings,
  form: reference(isDrawing),
  accepts: (page, drawing) => !drawing.group && !page.drawings.includes(drawing),
  // An only body takes more from its layout than one beside others.
  after: page => page.onPlaceholdersChanged(),
  colorMarks: ({ drawings, changeMarks }) => ({
    itemsAdded() {},
    itemsRemoved() {},
    mark(start, end, color) {
      for (const drawing of drawings.slice(start, end)) changeMarks.set(drawing, color)
    },
  }),
})

/** Puts a drawing that stands nowhere on the page: in front of all others, or at `position`. */
export function addDrawing(page: SlidePage, drawing: GraphicObjectBase, position = page.drawings.length): void {
  drawingList.insert(page, Math.min(position, page.drawings.length), [drawing])
  drawingFields.parent.set(drawing, page)
  drawingFields.deleted.set(drawing, false)
}

/** Takes a drawing from its page. Answers where it stood; -1 when it does not. */
export function takeDrawing(page: SlidePage, drawing: GraphicObjectBase): number {
  const position = page.drawings.indexOf(drawing)
  if (position >= 0) drawingList.remove(page, position)
  return position
}
