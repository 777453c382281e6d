import { millimetresPerPixel } from '../../common/base/constants/units'
import { startTextEditOfSelection } from '../../common/drawing/control/text/text-editing'
import { syncTextCursor } from '../../common/drawing/control/text/text-target'
import type { Point } from '../../common/graphics/matrix-2d'
import { translate } from '../../common/base/translate'
import type { RendererBase } from '../../common/graphics/renderer-base'
import { pointerState } from '../../common/input/pointer-state'
import { isTextEmpty } from '../../word/blocks/text-queries'
import { longPress, PointerSelection } from '../../word/blocks/pointer-selection'
import { updateInterface } from '../model/interface-state'
import { layOutNotes, prepareNotesBody } from '../model/notes-body'
import { notesForEditing } from '../model/notes-draft'
import { findNotesBody, NotesPage } from '../model/notes-page'
import { drawingsOn } from '../model/slide-drawings'
import type { PageSize, SlidePage } from '../model/slide-page'
import type { SlideEditorPage } from './slide-editor-page'
import { SlideStage, type StagePlace } from './slide-stage'
import type { StageDrag, StagePress } from './stage-press'

/** Space beside the text of notes, in layout pixels. */
const notesMargin = 10
/** Space below the last line of notes, in mm. */
const roomBelow = 5
/** Space around the text in its column, in mm. The layout uses the same value. */
const columnMargin = 3

/** View of the current slide's notes: one column of text at 100 %, which scrolls separately from the slide. */
export class NotesView extends SlideStage {
  override readonly showsFrames = false
  /** Text that is shown in an empty panel until something is typed. */
  private readonly prompt: HTMLElement

  constructor(host: SlideEditorPage, parent: HTMLElement) {
    const ids = {
      view: 'id_notes_view',
      viewer: 'id_notes',
      overlay: 'id_notes_overlay',
      touchArea: 'notes_touch_area',
    }
    super(host, parent, ids)
    this.view.style.background = this.viewer.style.color = '#fff'
    this.prompt = parent.ownerDocument.createElement('div')
    const beside = notesMargin + columnMargin / millimetresPerPixel
    this.prompt.style.cssText = `position:absolute;inset:${notesMargin}px ${beside}px;color:#767676;font:16px sans-serif`
    this.prompt.textContent = translate('Tap to add notes')
    this.view.insertBefore(this.prompt, this.touchArea)
  }

  /** Notes page that is shown. Undefined if there is no room for notes, and in the master view. */
  get page(): NotesPage | undefined {
    const { currentSlide } = this.host.editor.presentation
    return this.size.height > 0 && currentSlide ? notesForEditing(currentSlide) : undefined
  }

  /** Width of the text, in mm. */
  get columnWidth(): number {
    return Math.max((this.size.width - 2 * notesMargin) * millimetresPerPixel - 2 * columnMargin, 0)
  }

  /** Returns the size of the notes in this view, in mm. The printed page has a different size. */
  override sizeOf(page: SlidePage): PageSize {
    const { size } = this
    const text = findNotesBodyOf(page)?.shownText?.measured.height ?? 0
    return {
      width: (size.width - notesMargin) * millimetresPerPixel,
      height: Math.max(size.height * millimetresPerPixel, text + columnMargin + roomBelow),
    }
  }

  protected measure(page: NotesPage): StagePlace {
    layOutNotes(page)
    const height = Math.round(this.sizeOf(page).height / millimetresPerPixel)
    return {
      scale: 1 / millimetresPerPixel,
      corner: { x: notesMargin, y: 0 },
      from: { x: 0, y: 0 },
      to: { x: 0, y: Math.max(height - this.size.height, 0) },
    }
  }

  protected drawPage(renderer: RendererBase, page: SlidePage): void {
    findNotesBodyOf(page)?.draw(renderer)
  }

  protected override followContent(): void {
    super.followContent()
    const { page, host } = this
    const text = page && findNotesBody(page)?.textContent
    const isEmpty = page !== undefined && (!text || isTextEmpty(text))
    this.prompt.hidden = host.isInNotes || !isEmpty || !host.editor.permits('edit')
    this.host.notesTouch?.followPage()
  }

  cursorAt(): string {
    return 'text'
  }

  /** Wraps the text anew, and moves its caret and selection with it. */
  override resize(width: number, height: number): void {
    super.resize(width, height)
    const { page, host } = this
    if (!page || !host.isInNotes) return
    layOutNotes(page)
    syncTextCursor(drawingsOn(page).controller)
    // The next letter underlines the composed word at its new place.
    this.setComposedText([])
  }

  /** Moves the cursor to `point`. The returned drag selects text. */
  press(point: Point, { presses, isResting = false }: StagePress): StageDrag | undefined {
    const { page, host } = this
    const { currentSlide } = host.editor.presentation
    if (!page || !currentSlide) return undefined
    host.focus('notes')
    const body = prepareNotesBody(currentSlide)
    // Files can have a text frame without any text.
    if (body && !body.textContent) startTextEditOfSelection(drawingsOn(page).controller)
    const { textContent: text } = body ?? {}
    if (!text) return undefined
    const selection = new PointerSelection(text)
    const { x, y } = this.toPage(point)
    const { shift: extend } = pointerState
    const press = isResting ? longPress(this.pixelSize) : { presses: Math.min(presses, 3) }
    selection.press(x, y, 0, { ...press, extend })
    updateInterface(host.editor.presentation)
    const release = (): void => {
      selection.release()
      updateInterface(host.editor.presentation)
    }
    return {
      move: to => {
        const point = this.toPage(to)
        selection.move(point.x, point.y, 0)
        syncTextCursor(drawingsOn(page).controller)
      },
      end: release,
      cancel: release,
    }
  }
}

const findNotesBodyOf = (page: SlidePage) => (page instanceof NotesPage ? findNotesBody(page) : undefined)
