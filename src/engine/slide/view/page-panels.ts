/*
 * Builds the elements of the page's panels with the splitters between them, and divides the page
 * among them. A layout starts from the default sizes of shareRoom, replaces them with the sizes
 * the user has set, gives each control its place and then lays out the whole tree. Dragging a
 * splitter moves nothing by itself: it stores a size and tells the owner, and the size takes
 * effect at the next layOut. Lengths come in as layout pixels and are kept in mm.
 */
import { millimetresPerPixel } from '../../common/base/constants/units'
import { isOnLargeScreen } from '../../common/page/large-screen'
import { type CoveredEdges, isAnyCovered, openSizeOf } from '../../common/page/covered-edges'
import { PageControl } from '../../common/page/page-control'
import { editorSkin } from '../../common/graphics/editor-skin'
import { BottomPanes } from './bottom-panes'
import { type Room, shareRoom, ThumbnailsPosition } from './page-layout'
import { draggedSize, Splitter, splitterThickness } from './splitters'

interface PanelsOwner {
  /** Whether the user is editing the notes. */
  readonly isInNotes: boolean
  /**
   * Whether there are notes to show. If not, their height is 0, and isInNotes has no influence on
   * the layout.
   */
  readonly hasNotes: boolean
  readonly isRightToLeft: boolean
  /** Called when a splitter has been moved. */
  panelsMoved(): void
}

/** Panels of the page: the slide, the thumbnails beside or below it, the notes and the effects. */
export class PagePanels {
  readonly root: HTMLElement
  readonly thumbnails: PageControl
  readonly slide: PageControl
  readonly notes: PageControl
  readonly animation: PageControl
  /**
   * Current heights of the notes and the effects, in mm. Each layout sets that of the notes anew.
   */
  readonly panes = new BottomPanes(0)
  /**
   * Result of the last division, with the default sizes even where the user has set others.
   * Undefined before the first layout, when dragging the splitter of the thumbnails does nothing.
   */
  room: Room | undefined = undefined
  private readonly owner: PanelsOwner
  private readonly page: PageControl
  private readonly main: PageControl
  private readonly splitters: readonly [thumbnails: Splitter, notes: Splitter, animation: Splitter]
  /** Sizes that the user has set, in mm. The keys are "notes" and the positions of the thumbnails. */
  private readonly userSizes = new Map<string, number>()
  /**
   * Width of the whole page in mm, including covered parts, as of the last layout.
   */
  private width = 0
  private height = 0

  constructor(container: HTMLElement, owner: PanelsOwner) {
    this.owner = owner
    const add = (parent: HTMLElement, id: string): HTMLElement => {
      const element = container.ownerDocument.createElement('div')
      element.id = id
      element.style.cssText = 'position:absolute;overflow:clip'
      parent.append(element)
      return element
    }
    // The panels clip their content, so that the web view can't scroll them to the caret.
    this.root = add(container, 'id_slides')
    this.root.style.inset = '0'
    const main = add(this.root, 'id_main')
    this.slide = new PageControl(add(main, 'id_main_parent'))
    this.notes = new PageControl(add(main, 'id_panel_notes'))
    this.animation = new PageControl(add(main, 'id_panel_animation'))
    this.thumbnails = new PageControl(add(this.root, 'id_panel_thumbnails'))
    this.splitters = [
      new Splitter(this.root, 'id_panel_thumbnails_split', {
        // Asked anew through `room`, because the thumbnails can change between a side and the
        // bottom with each layout.
        isHorizontal: () => this.room?.position === ThumbnailsPosition.bottom,
        moved: (x, y) => this.moveThumbnailsSplitter(x, y),
      }),
      new Splitter(main, 'id_panel_notes_split', {
        isHorizontal: () => true,
        moved: (_x, y) => this.moveNotesSplitter(y),
      }),
      new Splitter(main, 'id_panel_animation_split', {
        isHorizontal: () => true,
        moved: (_x, y) => this.moveAnimationPaneSplitter(y),
      }),
    ]
    // The first splitter lies in the root beside the main panel. The other two lie inside the main
    // panel and move in its coordinates.
    const [beside, ...below] = this.splitters.map(({ control }) => control)
    this.main = new PageControl(main, {}, [this.slide, this.notes, this.animation, ...below])
    this.page = new PageControl(this.root, {}, [this.main, this.thumbnails, beside!])
  }

  /**
   * Divides the space between the panels. Lengths are in layout pixels. If something covers the notes while they are
   * edited, `covered` says where, and the notes get all the rest.
   */
  layOut(size: { readonly width: number; readonly height: number }, covered: CoveredEdges): void {
    // Only the open part decides which panels are shown. The fields below keep the whole size,
    // because the covered edges are taken off through the place of the main panel.
    const { width, height } = openSizeOf({ size, covered })
    const { owner, panes, userSizes } = this
    this.width = size.width * millimetresPerPixel
    this.height = size.height * millimetresPerPixel
    const { isInNotes, hasNotes, isRightToLeft } = owner
    const isLargeScreen = isOnLargeScreen({ elements: { main: this.root } }, width)
    const room = shareRoom({
      width,
      height,
      isLargeScreen,
      isRightToLeft,
      isCovered: isAnyCovered(covered),
      isInNotes: isInNotes && hasNotes,
    })
    this.room = room
    const { position, thumbnails, notes, hasSlide } = room
    // A size set by the user counts only where thumbnails are shown at all. It is kept by
    // position, so a width chosen at the left never becomes the height of the row below.
    const strip = thumbnails > 0 ? (userSizes.get(position) ?? thumbnails) : 0
    // The user may have made the notes higher before the phone was turned.
    const ownHeight = Math.min(userSizes.get('notes') ?? notes, this.height / 2)
    // Beside a slide, the notes get the user's height, but at most half the page: 100 mm on a page
    // 160 mm high becomes 80. Without a slide they get the full height from shareRoom.
    panes.notes = !hasNotes ? 0 : hasSlide && notes > 0 ? ownHeight : notes
    this.placeThumbnails(position, strip, thumbnails > 0)
    this.placePanes(hasSlide, notes > 0 && hasNotes)
    // Has to follow placeThumbnails, which sets the place of the main panel too.
    if (isAnyCovered(covered)) {
      this.main.place = {
        left: covered.left * millimetresPerPixel,
        right: covered.right * millimetresPerPixel,
        bottom: covered.bottom * millimetresPerPixel,
      }
    }
    this.page.layOut(this.width, this.height)
    const { 'canvas-background': ground, 'canvas-page-border': line } = editorSkin.colors
    this.thumbnails.element.style.background = ground
    for (const { control } of this.splitters) control.element.style.background = line
  }

  /** Distances of the slide from the edges of the page, in layout pixels. */
  get besideSlide(): CoveredEdges {
    // The slide's rectangle is relative to the main panel, so both offsets are added to get its
    // position on the page.
    const { main, slide, width, height } = this
    const [left, top] = [main.rect.left + slide.rect.left, main.rect.top + slide.rect.top]
    const pixels = (length: number): number => length / millimetresPerPixel
    return {
      left: pixels(left),
      right: pixels(width - left - (slide.rect.right - slide.rect.left)),
      bottom: pixels(height - top - (slide.rect.bottom - slide.rect.top)),
    }
  }

  /**
   * Lines up the thumbnails, their splitter and the main panel from one edge. With 45 mm at the
   * left, the splitter starts at 45 and the main panel at 45 plus the thickness of the splitter.
   */
  private placeThumbnails(position: ThumbnailsPosition, size: number, hasSplitter: boolean): void {
    const { thumbnails, main } = this
    const splitter = this.splitters[0].control
    const thick = hasSplitter ? splitterThickness : 0
    const inner = size + thick
    thumbnails.isShown = size > 0
    splitter.isShown = hasSplitter
    const { left, right, bottom } = ThumbnailsPosition
    const edge = position === left ? 'left' : position === right ? 'right' : 'bottom'
    const side = position === bottom ? 'height' : 'width'
    thumbnails.place = { [edge]: 0, [side]: size }
    splitter.place = { [edge]: size, [side]: thick }
    main.place = { [edge]: inner }
  }

  /**
   * Stacks the panels upwards from the bottom of the main panel: effects, splitter, notes,
   * splitter, slide. A hidden splitter counts as 0. With 30 mm of effects, 25 mm of notes and both
   * splitters, the slide ends 55 mm plus two thicknesses above the bottom.
   */
  private placePanes(hasSlide: boolean, hasSplitter: boolean): void {
    const { slide, notes, animation, panes } = this
    const [, notesSplitter, animationSplitter] = this.splitters
    const lines = [hasSlide && hasSplitter, panes.animation > 0].map(isShown => (isShown ? splitterThickness : 0))
    const [aboveNotes = 0, aboveAnimation = 0] = lines
    const foot = panes.animation + aboveAnimation
    animation.isShown = animationSplitter.control.isShown = panes.animation > 0
    animation.place = { bottom: 0, height: panes.animation }
    animationSplitter.control.place = { bottom: panes.animation, height: aboveAnimation }
    notes.isShown = panes.notes > 0
    notes.place = hasSlide ? { bottom: foot, height: panes.notes } : {}
    notesSplitter.control.isShown = aboveNotes > 0
    notesSplitter.control.place = { bottom: foot + panes.notes, height: aboveNotes }
    slide.isShown = hasSlide
    slide.place = { bottom: foot + panes.notes + aboveNotes }
  }

  /**
   * Takes the distance from the edge where the thumbnails are as their new size. At the right of a
   * page 300 mm wide, x = 250 gives 50, less half the splitter. The limit is half the page.
   */
  private moveThumbnailsSplitter(x: number, y: number): void {
    const { room, width, height, userSizes } = this
    if (!room) return
    const { position, thumbnails } = room
    const { left, right } = ThumbnailsPosition
    const size = position === left ? x : position === right ? width - x : height - y
    const most = (position === ThumbnailsPosition.bottom ? height : width) / 2
    const next = draggedSize(userSizes.get(position) ?? thumbnails, size - splitterThickness / 2, most)
    if (next === undefined) return
    userSizes.set(position, next)
    this.owner.panelsMoved()
  }

  /** Changes the height of the notes. `y` is the position of the splitter in the main panel, in mm. */
  private moveNotesSplitter(y: number): void {
    const { panes, userSizes } = this
    const { top, bottom } = this.main.rect
    const size = bottom - top - y - panes.animation - splitterThickness / 2
    const next = draggedSize(panes.notes, size, (bottom - top) / 2)
    if (next === undefined) return
    // The next layout reads this height instead of the default one.
    userSizes.set('notes', next)
    this.owner.panelsMoved()
  }

  /**
   * Moves the line above the effects, up to the middle of the main panel. If the panes accept the
   * move, the resulting height of the notes is stored as the user's, because the next layout would
   * otherwise restore the earlier one.
   */
  private moveAnimationPaneSplitter(y: number): void {
    const { top, bottom } = this.main.rect
    if (!this.panes.moveAnimationSplitter(Math.min(bottom - top - y, (bottom - top) / 2))) return
    this.userSizes.set('notes', this.panes.notes)
    this.owner.panelsMoved()
  }
}
