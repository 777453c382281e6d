import type { BinaryStreamReader } from '../../common/base/binary-stream-reader'
import type { UserColor } from '../../common/base/history/change'
import { RecordedList } from '../../common/base/history/content-change'
import { history } from '../../common/base/history/history'
import type { SharedSource } from '../../common/base/history/recalc-data'
import type { MemoryStream } from '../../common/base/memory-stream'
import { objectRegistry, type RegisteredObject } from '../../common/base/object-registry'
import { platform } from '../../common/base/platform'
import { reference } from '../../common/base/records/records'
import { getTextTargetDrawing } from '../../common/drawing/control/text/text-target'
import { defaultColorMap, type CColorMapping } from '../../common/drawing/format/color-mapping'
import type { ColorContext } from '../../common/drawing/format/colors'
import type { CFillSpec } from '../../common/drawing/format/fills'
import { CFormatObjectBase } from '../../common/drawing/format/format-object-base'
import type { CPlaceholder } from '../../common/drawing/format/non-visual-properties'
import type { CDrawingTheme } from '../../common/drawing/format/theme'
import type { DrawingParent, TextHolder } from '../../common/drawing/objects/drawing-parent'
import { drawingFields } from '../../common/drawing/objects/drawing-props'
import { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { Shape } from '../../common/drawing/objects/shape/shape'
import type { Point } from '../../common/graphics/matrix-2d'
import type { ViewPort } from '../../common/page/view-port'
import { type ChangedPart, joinParts } from '../../word/blocks/typed-lines'
import type { CTextListStyle } from '../../word/text/styles/text-list-style'
import { CSlideComment } from './comments/slide-comment'
import { CSlidePageProps } from './page-props'
import { updatePlaceholderTexts } from './placeholder-prompts'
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

/**
 * What other pages can use of a page: the appearance of its drawings, or its "content", which is the background, theme
 * and placeholders.
 */
type SharedPart = 'content' | 'drawings'

const noProps = new CSlidePageProps().share()

/**
 * A slide, layout, master, notes page or notes master: drawings from back to front on a background. Its other
 * properties are in `props` and are changed through `pageFields`.
 */
export abstract class SlidePage
  extends CFormatObjectBase<CSlidePageProps>
  implements DrawingParent, SharedSource<SharedPart>
{
  abstract readonly drawingParentKind: 'slide' | 'layout' | 'master' | 'notes' | 'notesMaster'
  /** The presentation, or undefined if the page is not in one. */
  abstract readonly presentation: CPresentation | undefined
  abstract readonly size: PageSize
  /** The theme of the page or of its master. */
  abstract readonly theme: CDrawingTheme | undefined
  /**
   * The page from which this one inherits what it does not define: the layout of a slide, the master of a layout, or
   * the notes master of a notes page.
   */
  abstract readonly placeholderSource: SlidePage | undefined

  /** Always 0, because drawings on slides only know their own page. */
  readonly page = 0
  readonly drawings: GraphicObjectBase[] = []
  /** Comments on the page. Only slides have any. Changed only through `commentList`. */
  readonly slideComments: CSlideComment[] = []
  currentComment: CSlideComment | undefined = undefined
  /** Position of the next new comment, in mm. */
  nextComment: Readonly<Point> = { x: 0, y: 0 }
  /** Drawings that have changed and are not laid out yet. */
  readonly changedDrawings = new Set<GraphicObjectBase>()
  /** The part that looks different since the view was last told about the page. */
  private changedPart: ChangedPart | undefined = 'all'
  /** Drawings that other users have added while the page was open, with the colours of these users. */
  readonly changeMarks = new Map<GraphicObjectBase, UserColor>()
  /** Selects and drags the drawings. Created by `drawingsOn` when it is first needed. */
  control: SlideDrawings | undefined = undefined
  /** Data URL of the thumbnail. Undefined until it is needed, and again after each change that it would show. */
  thumbnail: string | undefined = undefined
  private isDeriving = false
  private knownContext: ColorContext = {}
  private knownBackground: Readonly<CFillSpec> | undefined = undefined

  constructor(props: Readonly<CSlidePageProps> = noProps, id?: string) {
    super(props, id)
  }

  // For drawings

  get colorContext(): ColorContext {
    const { theme, colorMap: mapping, knownContext } = this
    // The object stays the same while its values do, because drawings share what they have calculated with it.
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
  getTextStyle?(holder: TextHolder): Readonly<CTextListStyle> | undefined

  // Notifications of changes, which mark what is affected at once, also during undo and redo

  /** Returns the pages that use something of this one. */
  protected getUsers(): Iterable<SlidePage> {
    return []
  }

  onDrawingChanged(drawing: GraphicObjectBase): void {
    this.changedDrawings.add(drawing)
    // Shapes report what has changed themselves, through `onShapeRecalculated`.
    if (!(drawing instanceof Shape)) this.changedPart = 'all'
    this.mark('drawings')
  }

  /** Called when the page looks different although its drawings are the same. */
  onLookChanged(): void {
    this.changedPart = 'all'
    this.mark('drawings')
  }

  /** Called when colours, fonts, the background or the source of the placeholders have changed. */
  onContentChanged(): void {
    this.knownBackground = undefined
    this.changedPart = 'all'
    for (const drawing of this.drawings) drawing.onParentChanged()
    this.mark('content')
  }

  /** Called when marks in text or around drawings have changed. Thumbnails don't show these marks. */
  onMarksChanged(): void {
    this.changedPart = 'all'
    this.presentation?.changedPages.add(this)
  }

  /** Called when comments have changed in a way that their icons show. */
  onCommentsChanged(): void {
    this.onMarksChanged()
    this.presentation?.onCommentsChanged()
  }

  /** Called when a shape has been recalculated. `part` is the part of the page that looks different. */
  onShapeRecalculated(part: ChangedPart | undefined): void {
    this.changedPart = joinParts(this.changedPart, part)
  }

  /**
   * Returns the part that the view has to draw again, and forgets it. This is the whole page if some drawings are not
   * laid out yet.
   */
  takeChangedPart(): ChangedPart {
    const { changedPart = 'all', changedDrawings } = this
    this.changedPart = undefined
    return changedDrawings.size > 0 ? 'all' : changedPart
  }

  /** Called by the theme for each page that uses it, when the theme has changed. */
  refreshAllContents(): void {
    this.onContentChanged()
  }

  /**
   * Runs a step that only writes derived values, such as the number of a slide. These don't count as changes of the
   * page, so nothing is marked.
   */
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
    this.presentation?.changedPages.add(this)
    // While the pages that use a changed page are marked, they aren't added as sources, because the changed page
    // already reaches all of them.
    if (history.recalcData.isCollecting) history.recalcData.addSource(this, part)
  }

  markUsers(parts: ReadonlySet<SharedPart>): void {
    for (const user of this.getUsers()) {
      if (parts.has('content')) user.onContentChanged()
      else user.onPlaceholdersChanged()
    }
  }

  /**
   * Called when placeholders of this page inherit from different placeholders than before, or when those have changed.
   */
  onPlaceholdersChanged(): void {
    for (const drawing of this.drawings) if (drawing.props.nonVisual.nvPr.ph) drawing.onParentChanged()
    this.onLookChanged()
  }

  /** Called when the notes of a slide were replaced. */
  onNotesReplaced?(): void

  /**
   * Lays out what has changed. Returns false if this takes more than `time` ms, and then the rest has to wait for
   * another call.
   */
  layOut(time = Infinity): boolean {
    const { changedDrawings } = this
    if (changedDrawings.size === 0) return true
    this.placeholderSource?.layOutForOthers()
    updatePlaceholderTexts(this, changedDrawings)
    const end = platform.elapsed() + time
    for (const drawing of [...changedDrawings]) {
      changedDrawings.delete(drawing)
      drawing.recalculate()
      if (platform.elapsed() > end) return false
    }
    return true
  }

  /**
   * Lays out what other pages show of this one. Placeholders are left out, because other pages only use their
   * properties.
   */
  layOutForOthers(): void {
    this.placeholderSource?.layOutForOthers()
    for (const drawing of [...this.changedDrawings]) {
      if (drawing.props.nonVisual.nvPr.ph) {
        // A placeholder is only laid out when the page itself is shown, but it must report its next change even before
        // that.
        drawing.isAnnounced = false
        continue
      }
      this.changedDrawings.delete(drawing)
      drawing.recalculate()
    }
  }

  // Sending new pages to other users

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
  // The only text placeholder of a page inherits more from the layout than one of several.
  after: page => page.onPlaceholdersChanged(),
  colorMarks: ({ drawings, changeMarks }) => ({
    itemsAdded() {},
    itemsRemoved() {},
    mark(start, end, color) {
      for (const drawing of drawings.slice(start, end)) changeMarks.set(drawing, color)
    },
  }),
})

/** Adds a drawing that is not on a page yet, in front of all others or at `position`. */
export function addDrawing(page: SlidePage, drawing: GraphicObjectBase, position = page.drawings.length): void {
  drawingList.insert(page, Math.min(position, page.drawings.length), [drawing])
  drawingFields.parent.set(drawing, page)
  drawingFields.deleted.set(drawing, false)
}

/** Removes a drawing from its page. Returns its former index, or -1 if it was not on the page. */
export function detachDrawing(page: SlidePage, drawing: GraphicObjectBase): number {
  const position = page.drawings.indexOf(drawing)
  if (position >= 0) drawingList.remove(page, position)
  return position
}
