import { outermostOf } from '../../common/drawing/control/commands/command-protocol'
import type { ControlBox, FramedControl, FramedControlKind } from '../../common/graphics/page-marks/framed-control'
import { outlineAround } from '../../common/graphics/page-marks/frame-polygon'
import type { Matrix2D, Point } from '../../common/graphics/matrix-2d'
import type { PagePoint } from '../../common/page/view-port'
import { getEditedText, selectionLevel, textOf } from '../../common/drawing/control/text/text-target'
import type { CBlockContainer } from '../blocks/block-container'
import { getCurrentParagraph } from '../blocks/container-cursor'
import { isSelectionUse } from '../blocks/container-selection'
import { transformOf } from '../blocks/text-transform'
import { isControlEditable } from '../controls/control-locks'
import { controlAtPoint, controlRects, onLaidOutPage } from '../controls/control-place'
import { ControlAppearance, kindOfControl, type ControlKind } from '../controls/control-settings'
import { textOfControl } from '../controls/control-value'
import { controlsAround, controlsInParagraph } from '../controls/form-list'
import type { CInlineContentControl } from '../controls/inline-control'
import { shownDay } from '../controls/list-and-date'
import { ActionFlag, request } from '../document/actions'
import { drawingsOf } from '../drawings/drawings-manager'
import { holderOf } from '../drawings/drawing-holders'
import { mayFillAt } from '../document/control-rights'
import { columnOfText, textAt } from '../document/document-pointer'
import { moveCursorToPlace } from '../document/field-edits'
import { currentText } from '../document/position-types'
import { isInTouchedRange } from '../document/touched-range'
import { getDropPlace } from '../blocks/container-hit-tests'
import type { DropPlace } from '../text/cursor/pointer-places'
import type { CParagraph } from '../text/paragraph/paragraph'
import { containerOf } from '../text/paragraph/paragraph-commands'
import { runsOf } from '../text/paragraph/paragraph-content'
import { controlReach } from '../text/cursor/hit-test'
import { cursorPlace } from '../text/cursor/text-walk'
import { BlockFrame } from './block-frame'
import { colorOfFrame, labelOfFrame } from './control-look'
import { ContentControlTrack, TrackState } from './content-control-track'
import type { ControlTrackList } from './control-track-list'
import { drawnTextAt } from './drawing-pointer'
import type { WordEditorPage } from './word-editor-page'

/** Content control that the user has touched, as the screens receive it. */
export interface TouchedControl {
  readonly id: string
}

export interface ListControl extends TouchedControl {
  readonly items: readonly { readonly caption: string; readonly value: string }[]
  /** Text in the document, or "" if a placeholder is shown. */
  readonly text: string
  /** Whether the user can also enter a text that is not in `items`. */
  readonly isComboBox: boolean
}

export interface DateControl extends TouchedControl {
  /** Shown date, such as "2026-12-24", or "" if there is none. */
  readonly day: string
}

/** What the user can do with a touched control. */
export type ControlActions =
  | { readonly type: 'list'; readonly obj: ListControl }
  | { readonly type: 'picture'; readonly obj: TouchedControl }
  | { readonly type: 'date'; readonly obj: DateControl }

declare module '../../common/editor/event-registry' {
  interface EngineEvents {
    /** Called when the user wants to choose the content of a control. `x` and `y` are in pixels of the editing area. */
    zyl_onShowContentControlsActions: [actions: ControlActions, x: number, y: number]
    /** Called when the control whose choices are shown is no longer edited. */
    zyl_onHideContentControlsActions: []
  }
}

const frameKinds: ReadonlyMap<ControlKind, FramedControlKind> = new Map([
  ['comboBox', 'list'],
  ['dropDownList', 'list'],
  ['date', 'date'],
  ['picture', 'picture'],
])

/** Size of a button, in layout pixels. */
const buttonSize = 20
/** Largest distance, in layout pixels, at which a finger still hits a button. */
const buttonReach = 12

/** Frame of an inline content control, shown while the control is edited. */
class ControlFrame implements FramedControl {
  readonly control: CInlineContentControl
  readonly transform: FramedControl['transform']

  constructor(control: CInlineContentControl) {
    this.control = control
    this.transform = transformOf(containerOf(control.paragraph?.parent))
  }

  get id(): string {
    return this.control.id
  }

  get label(): string {
    return labelOfFrame(this.control)
  }

  get color(): FramedControl['color'] {
    return colorOfFrame(this.control)
  }

  get kind(): FramedControlKind {
    return frameKinds.get(kindOfControl(this.control.settings)) ?? 'plain'
  }

  getBoxes(page: number): readonly ControlBox[] {
    return controlRects(this.control, page).map(({ x, y, width, height }) => {
      return { left: x, top: y, right: x + width, bottom: y + height }
    })
  }
}

/** Frames of the controls around the cursor, and the actions of taps on controls. */
export class ControlMarks {
  private readonly page: WordEditorPage
  private readonly tracks: ControlTrackList
  /** Control whose button is pressed, and the point where its choices will be shown. */
  private pressed: { readonly control: CInlineContentControl; readonly point: Point } | undefined = undefined
  /** Control whose choices the screens have been asked to show. */
  private opened: CInlineContentControl | undefined = undefined

  constructor(page: WordEditorPage, tracks: ControlTrackList) {
    this.page = page
    this.tracks = tracks
  }

  /** Updates the frames. Must be called after the caret has moved. */
  update(): void {
    const controls = this.controlsAtCursor()
    if (this.opened && !controls.includes(this.opened)) {
      this.opened = undefined
      this.page.editor.raise('zyl_onHideContentControlsActions')
    }
    for (const control of controls) {
      if (control.settings.appearance === ControlAppearance.Hidden) continue
      const frame = new ControlFrame(control)
      this.tracks.add(new ContentControlTrack(frame, TrackState.Active, { rects: rectsOf(control) }))
    }
    const paragraph = this.paragraphAtCursor()
    for (const control of paragraph?.controls.toReversed() ?? []) {
      if (control.settings.appearance === ControlAppearance.Hidden) continue
      const frame = new BlockFrame(control, paragraph!)
      const rects = [...new Set(frame.pageRange)].flatMap(page => frame.getBoxes(page).map(box => ({ ...box, page })))
      this.tracks.add(new ContentControlTrack(frame, TrackState.Active, { rects }))
    }
    this.tracks.endCollection()
  }

  /** Returns the paragraph with the cursor. Undefined if something is selected. */
  private paragraphAtCursor(): CParagraph | undefined {
    const { document } = this.page.editor
    const manager = drawingsOf(document)
    const drawnText = manager && getEditedText(manager)
    if (!drawnText && manager?.selectedDrawings.length) return undefined
    const text = drawnText ?? currentText(document)
    return isSelectionUse(text) ? undefined : getCurrentParagraph(text)
  }

  /** Returns the inline controls around the cursor or the selected drawing, innermost first. */
  controlsAtCursor(): readonly CInlineContentControl[] {
    const { document } = this.page.editor
    const manager = drawingsOf(document)
    const drawnText = manager && getEditedText(manager)
    const [drawing, ...others] = (!drawnText && manager?.selectedDrawings) || []
    if (drawing) return others.length > 0 ? [] : controlsAround(holderOf(outermostOf(drawing))?.run)
    const paragraph = this.paragraphAtCursor()
    return controlsAround(paragraph && cursorPlace(paragraph)?.run)
  }

  /** Returns the editable control at a point. The cursor doesn't move. */
  editableAt(point: PagePoint): CInlineContentControl | undefined {
    const { paragraph } = this.placeAt(point) ?? {}
    const container = containerOf(paragraph?.parent)
    const { x, y } = mapped(transformOf(container)?.inverse(), point)
    const { page } = onLaidOutPage(container, point)
    const control =
      this.formFillingBoxAt(point) ?? (paragraph && controlAtPoint(paragraph, { x, y, page }, controlReach))
    return control && isControlEditable(control.settings) ? control : undefined
  }

  /**
   * Returns the form at a point if it has a box of its own. When filling in forms, the user can touch it anywhere in
   * that box.
   */
  private formFillingBoxAt({ x, y, page }: PagePoint): CInlineContentControl | undefined {
    const { document, isFillingForms } = this.page.editor
    const lists = isFillingForms ? drawingsOf(document)?.layout.listsOf(page) : undefined
    for (const { drawing, x: left, y: top } of lists ? [...lists.inFront, ...lists.inline] : []) {
      const { Width = 0, Height = 0 } = drawing.extent ?? {}
      const isInside = left <= x && x <= left + Width && top <= y && y <= top + Height
      const [paragraph] = drawing.holdsForm && isInside ? (drawing.graphic?.getParagraphs?.() ?? []) : []
      const [control] = paragraph ? controlsInParagraph(paragraph) : []
      if (control) return control
    }
    return undefined
  }

  /** Whether this point is in one of the controls or ranges that can be edited in a restricted document. */
  mayWriteAt(point: PagePoint): boolean {
    const { document, isFillingForms } = this.page.editor
    const { run, position = 0 } = this.placeAt(point)?.place ?? {}
    if (run && isInTouchedRange(document, { run, position })) return true
    if (!isFillingForms) return false
    // A finger also hits controls that are only near it.
    const control = this.editableAt(point)
    const [touched] = control ? runsOf(control) : []
    return (touched && mayFillAt({ run: touched, position: 0 })) || (run !== undefined && mayFillAt({ run, position }))
  }

  private placeAt(point: PagePoint): DropPlace | undefined {
    const { document } = this.page.editor
    const text = this.textAt(point)
    const found = text && getDropPlace(text, columnOfText(document, text, point), point.x, point.y)
    found?.place.release()
    return found
  }

  /**
   * Returns the text that a tap enters. While forms are being filled in, that can be any text. Otherwise returns
   * undefined for a drawing that the tap only selects, for headers while the body is edited, and for the body while a
   * header is edited.
   */
  private textAt(point: PagePoint): CBlockContainer | undefined {
    const { document, isFillingForms } = this.page.editor
    const manager = drawingsOf(document)
    const drawnText = drawnTextAt(this.page, point)
    if (drawnText) {
      const openTexts = manager ? [getEditedText(manager), ...selectionLevel(manager).selectedDrawings.map(textOf)] : []
      return isFillingForms || openTexts.includes(drawnText) ? drawnText : undefined
    }
    const text = textAt(document, point)
    const isPale = !text.getHeaderFooterKind() !== !currentText(document).getHeaderFooterKind()
    return isPale && !isFillingForms ? undefined : text
  }

  /**
   * Presses the button beside the frame of the control with the cursor. Returns whether there is one at `point`, which
   * is in layout pixels of the view.
   */
  press(point: Point): boolean {
    const { view } = this.page
    const [control] = this.controlsAtCursor()
    const frame = control && new ControlFrame(control)
    const last = control?.paragraph?.parts.at(-1)?.page
    if (!control || !frame || frame.kind === 'plain' || last === undefined || !isControlEditable(control.settings)) {
      return false
    }
    const corner = outlineAround(frame.getBoxes(last)).bottom
    if (!corner) return false
    const { x, y } = view.toScreen({ ...mapped(frame.transform, corner), page: last })
    const isWithin = (reach: number): boolean =>
      x - reach <= point.x &&
      point.x < x + buttonSize + reach &&
      y - buttonSize - reach <= point.y &&
      point.y < y + reach
    const place = view.toPage(point)
    const other = place && this.editableAt(place)
    // A control that is exactly at this point has priority.
    const isHit = isWithin(0) || (isWithin(buttonReach) && (other === undefined || other === control))
    if (isHit) this.pressed = { control, point: { x, y } }
    return isHit
  }

  /** Called when the finger is lifted from the button. Shows the choices of its control. */
  release(): void {
    const { pressed } = this
    this.pressed = undefined
    if (pressed) this.open(pressed.control, pressed.point)
  }

  /**
   * Called after a tap has placed the cursor near the control. Toggles a check box or shows choices, and returns
   * whether it has done so.
   */
  tap(control: CInlineContentControl, point: Point): boolean {
    const { editor } = this.page
    const kind = kindOfControl(control.settings)
    if (editor.isFillingForms && !this.controlsAtCursor().includes(control)) {
      const [run] = runsOf(control)
      if (run) moveCursorToPlace(editor.document, { run, position: control.isPlaceholder() ? 0 : run.elements.length })
      request(editor.document, ActionFlag.UpdateSelection | ActionFlag.UpdateInterface)
    }
    if (kind === 'checkBox') editor.zyl_toggleControl(control.id)
    else return editor.isFillingForms && kind !== 'comboBox' && this.open(control, point)
    return true
  }

  private open(control: CInlineContentControl, { x, y }: Point): boolean {
    const actions = actionsOf(control)
    if (!actions) return false
    this.opened = control
    if (actions.type === 'picture') this.page.marks.pictureForms.press(control)
    this.page.editor.raise('zyl_onShowContentControlsActions', actions, x, y)
    return true
  }
}

const mapped = (transform: Readonly<Matrix2D> | undefined, { x, y }: Point): Point =>
  transform ? { x: transform.mapX(x, y), y: transform.mapY(x, y) } : { x, y }

/** Whether the control is in the text of a drawing, which handles presses itself. */
export const isInDrawing = (control: CInlineContentControl): boolean =>
  containerOf(control.paragraph?.parent)?.isInShape() === true

function rectsOf(control: CInlineContentControl): readonly (ControlBox & { readonly page: number })[] {
  const pages = new Set(control.paragraph?.parts.map(({ page }) => page))
  return [...pages].flatMap(page =>
    controlRects(control, page).map(({ x, y, width, height }) => {
      return { left: x, top: y, right: x + width, bottom: y + height, page }
    }),
  )
}

function actionsOf(control: CInlineContentControl): ControlActions | undefined {
  const { id, settings } = control
  const kind = kindOfControl(settings)
  if (kind === 'picture') return { type: 'picture', obj: { id } }
  if (kind === 'date') return { type: 'date', obj: { id, day: shownDay(control) ?? '' } }
  const list = settings.comboBox ?? settings.dropDownList
  if (!list) return undefined
  const items = (list.items ?? []).flatMap(({ text, value }) => {
    return value === undefined ? [] : { caption: text ?? value, value }
  })
  return { type: 'list', obj: { id, items, text: textOfControl(control), isComboBox: kind === 'comboBox' } }
}
