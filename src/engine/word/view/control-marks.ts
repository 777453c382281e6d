import { outermostOf } from '../../common/drawing/control/command-protocol'
import type { ControlBox, FramedControl, FramedControlKind } from '../../common/graphics/page-marks/framed-control'
import { outlineAround } from '../../common/graphics/page-marks/frame-polygon'
import type { Point } from '../../common/graphics/matrix-2d'
import type { PagePoint } from '../../common/page/view-port'
import { getCurrentParagraph } from '../blocks/container-cursor'
import { isSelectionUse } from '../blocks/container-selection'
import { isControlEditable } from '../controls/control-locks'
import { controlAtPoint, controlRects } from '../controls/control-place'
import { ControlAppearance, kindOfControl, type ControlKind } from '../controls/control-settings'
import { textOfControl } from '../controls/control-value'
import { controlsAround } from '../controls/form-list'
import type { CInlineContentControl } from '../controls/inline-control'
import { shownDay } from '../controls/list-and-date'
import { ActionFlag, request } from '../document/actions'
import { drawingsOf } from '../drawings/drawings-manager'
import { holderOf } from '../drawings/drawing-holders'
import { mayFillAt } from '../document/control-rights'
import { columnAt } from '../document/document-positions'
import { moveCursorToPlace } from '../document/field-edits'
import { currentText } from '../document/position-types'
import { getDropPlace } from '../blocks/container-hit-tests'
import type { DropPlace } from '../text/cursor/pointer-places'
import { containerOf } from '../text/paragraph/paragraph-commands'
import { runsOf } from '../text/paragraph/paragraph-content'
import { getContentPos } from '../text/cursor/paragraph-selection'
import { placeAt } from '../text/cursor/text-walk'
import { ContentControlTrack, TrackState } from './content-control-track'
import type { ControlTrackList } from './control-track-list'
import type { WordEditorPage } from './word-editor-page'

/** A content control as the screens know it. */
export interface TouchedControl {
  readonly id: string
}

export interface ListControl extends TouchedControl {
  readonly items: readonly { readonly caption: string; readonly value: string }[]
  /** As it stands in the document; empty while a placeholder does. */
  readonly text: string
  /** It takes other texts, too. */
  readonly isComboBox: boolean
}

export interface DateControl extends TouchedControl {
  /** The day that it shows, such as "2026-12-24"; empty when it shows none. */
  readonly day: string
}

/** What the user can do with a control that he has touched. */
export type ControlActions =
  | { readonly type: 'list'; readonly obj: ListControl }
  | { readonly type: 'picture'; readonly obj: TouchedControl }
  | { readonly type: 'date'; readonly obj: DateControl }

declare module '../../common/editor/event-registry' {
  interface EngineEvents {
    /** The user wants to choose what a control says. The point is in pixels of the editing area. */
    zyl_onShowContentControlsActions: [actions: ControlActions, x: number, y: number]
  }
}

const frameKinds: ReadonlyMap<ControlKind, FramedControlKind> = new Map([
  ['comboBox', 'list'],
  ['dropDownList', 'list'],
  ['date', 'date'],
  ['picture', 'picture'],
])

const usualColor = { r: 0x7d, g: 0x85, b: 0x8c }
/** In layout pixels: fingers hit a button from so far around it. */
const buttonSize = 20
const buttonReach = 12
/** In mm. */
const controlReach = 2

/** How a control in a line is framed while it is edited. */
class ControlFrame implements FramedControl {
  readonly control: CInlineContentControl
  readonly transform = undefined

  constructor(control: CInlineContentControl) {
    this.control = control
  }

  get id(): string {
    return this.control.id
  }

  get label(): string {
    return this.control.settings.alias ?? ''
  }

  get color(): FramedControl['color'] {
    const { r, g, b } = this.control.settings.color ?? {}
    return r === undefined || g === undefined || b === undefined ? usualColor : { r, g, b }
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

/** The frames of the controls that hold the cursor, and what a tap on a control does. */
export class ControlMarks {
  private readonly page: WordEditorPage
  private readonly tracks: ControlTrackList
  /** Whose button is held, and where its list opens. */
  private pressed: { readonly control: CInlineContentControl; readonly point: Point } | undefined = undefined

  constructor(page: WordEditorPage, tracks: ControlTrackList) {
    this.page = page
    this.tracks = tracks
  }

  /** To be called when the caret has another place. */
  update(): void {
    for (const control of this.controlsAtCursor()) {
      if (control.settings.appearance === ControlAppearance.Hidden) continue
      const frame = new ControlFrame(control)
      this.tracks.add(new ContentControlTrack(frame, TrackState.Active, { rects: rectsOf(control) }))
    }
    this.tracks.endCollection()
  }

  /** From the inside out. */
  private controlsAtCursor(): readonly CInlineContentControl[] {
    const { document } = this.page.editor
    const [drawing, ...others] = drawingsOf(document)?.selectedDrawings ?? []
    if (drawing) return others.length > 0 ? [] : controlsAround(holderOf(outermostOf(drawing))?.run)
    const text = currentText(document)
    const paragraph = isSelectionUse(text) ? undefined : getCurrentParagraph(text)
    // Turned text has no frames yet.
    if (!paragraph || containerOf(paragraph.parent)?.transform) return []
    return controlsAround(placeAt(paragraph, getContentPos(paragraph))?.run)
  }

  /** The control under a finger whose text may be changed. The cursor stays. */
  editableAt(point: PagePoint): CInlineContentControl | undefined {
    const found = this.placeAt(point)
    const control = found && controlAtPoint(found.paragraph, point, controlReach)
    return control && isControlEditable(control.settings) ? control : undefined
  }

  /** Who only fills in forms can write where his finger is. */
  mayFillAt(point: PagePoint): boolean {
    const { isFillingForms } = this.page.editor
    const place = isFillingForms ? this.placeAt(point)?.place : undefined
    return place?.run !== undefined && mayFillAt({ run: place.run, position: place.position })
  }

  private placeAt({ x, y, page }: PagePoint): DropPlace | undefined {
    const { document } = this.page.editor
    if (currentText(document) !== document) return undefined
    const found = getDropPlace(document, columnAt(document, x, y, page), x, y)
    found?.place.release()
    return found
  }

  /** A button beside the frame of the control with the cursor. Answers whether there was one at the point of the view. */
  press(point: Point): boolean {
    const { view } = this.page
    const [control] = this.controlsAtCursor()
    const frame = control && new ControlFrame(control)
    const last = control?.paragraph?.pages.at(-1)?.page
    if (!control || !frame || frame.kind === 'plain' || last === undefined || !isControlEditable(control.settings)) {
      return false
    }
    const corner = outlineAround(frame.getBoxes(last)).bottom
    if (!corner) return false
    const { x, y } = view.toScreen({ ...corner, page: last })
    const isWithin = (reach: number): boolean =>
      x - reach <= point.x &&
      point.x < x + buttonSize + reach &&
      y - buttonSize - reach <= point.y &&
      point.y < y + reach
    const place = view.toPage(point)
    const other = place && this.editableAt(place)
    // Another control is hit more exactly.
    const isHit = isWithin(0) || (isWithin(buttonReach) && (other === undefined || other === control))
    if (isHit) this.pressed = { control, point: { x, y } }
    return isHit
  }

  /** The finger has left the button that it pressed. */
  release(): void {
    const { pressed } = this
    this.pressed = undefined
    if (pressed) this.open(pressed.control, pressed.point)
  }

  /** A tap has put the cursor near the control. */
  tap(control: CInlineContentControl, point: Point): void {
    const { editor } = this.page
    const kind = kindOfControl(control.settings)
    if (editor.isFillingForms && !this.controlsAtCursor().includes(control)) {
      const [run] = runsOf(control)
      if (run) moveCursorToPlace(editor.document, { run, position: control.isPlaceholder() ? 0 : run.elements.length })
      request(editor.document, ActionFlag.UpdateSelection | ActionFlag.UpdateInterface)
    }
    if (kind === 'checkBox') editor.zyl_toggleControl(control.id)
    else if (editor.isFillingForms && kind !== 'comboBox') this.open(control, point)
  }

  private open(control: CInlineContentControl, { x, y }: Point): void {
    const actions = actionsOf(control)
    if (actions) this.page.editor.raise('zyl_onShowContentControlsActions', actions, x, y)
  }
}

function rectsOf(control: CInlineContentControl): readonly (ControlBox & { readonly page: number })[] {
  const pages = new Set(control.paragraph?.pages.map(({ page }) => page))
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
