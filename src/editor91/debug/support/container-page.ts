/** Basis of developer pages for editing texts that belong to no document. */

import { History, useHistory } from '../../../engine/common/base/history/history'
import { ActionDescription } from '../../../engine/common/base/history/zyl-dfh'
import { installPlatform, sizeCanvas } from '../../../engine/common/base/platform'
import { pagePlatform } from '../../../engine/common/editor/page-platform'
import { CanvasGraphics } from '../../../engine/common/graphics/canvas-graphics'
import type { RendererBase } from '../../../engine/common/graphics/renderer-base'
import { TextInputArea } from '../../../engine/common/input/text-input/text-input-area'
import { loadFontsForText } from '../../../engine/common/libfont/font-loader'
import { setFontSettings } from '../../../engine/common/libfont/font-settings'
import type { ViewPort } from '../../../engine/common/page/view-port'
import type { CBlockContainer } from '../../../engine/word/blocks/block-container'
import { copySelected } from '../../../engine/word/blocks/container-copy'
import {
  cursorPlaceIn,
  moveCursorLeft,
  moveCursorRight,
  showCursor,
  transformAtCursor,
} from '../../../engine/word/blocks/container-cursor'
import { drawPage, showSelection } from '../../../engine/word/blocks/container-drawing'
import { toLocalPoint } from '../../../engine/word/blocks/container-hit-tests'
import { ContainerInput } from '../../../engine/word/blocks/container-input'
import { getSelectionBounds, removeSelection, isSelectionEmpty } from '../../../engine/word/blocks/container-selection'
import { getSelectionState, setSelectionState } from '../../../engine/word/blocks/container-states'
import { addNewParagraph, removeSelected, removeSelectedText } from '../../../engine/word/blocks/enter-and-delete'
import { insertFragment } from '../../../engine/word/blocks/fragment-insertion'
import {
  moveCursorDown,
  moveCursorToEndOfLine,
  moveCursorToStartOfLine,
  moveCursorUp,
} from '../../../engine/word/blocks/line-cursor'
import { PointerSelection } from '../../../engine/word/blocks/pointer-selection'
import type { CSelectedFragment } from '../../../engine/word/blocks/selected-fragment'
import type { SelectionState } from '../../../engine/word/text/block-element'
import { CParagraphNearPos } from '../../../engine/word/text/cursor/content-pos'
import { placeBox, sheetViewPort } from './sheet-view-port'
import { element } from './text-page'

/** Texts on one sheet, whose pages are below each other. Lengths are in mm. */
export interface EditedSample {
  /**
   * There must be at least one text, since the first one has the cursor at the start.
   */
  readonly containers: readonly CBlockContainer[]
  readonly width: number
  /**
   * This is read again at each drawing, so a layout may change it. The width of the canvas, in
   * contrast, is read once.
   */
  readonly height: number
  /**
   * Called after each change and again before each drawing, so it must bear being called
   * repeatedly.
   */
  layOut(): void
  /** Returns the page of `container` at a point of the sheet. */
  pageAt(y: number, x: number, container: CBlockContainer): number
  /** Draws the whole sheet. If it is missing, only the texts are drawn. */
  draw?(renderer: RendererBase): void
  /** Returns the text that gets the cursor after a press. If it is missing, this is the text at that point. */
  containerAt?(x: number, y: number): CBlockContainer | undefined
  /** Called after a change of a text, as a part of the same undo step. */
  onEdited?(container: CBlockContainer): void
  /** Commands for the text with the cursor, by the ids of their buttons. */
  readonly commands?: Readonly<Record<string, (container: CBlockContainer) => void>>
}

/** Lets the user tap, type, drag handles, and copy and paste, also from one text to another. */
export function editContainers(createSample: (viewPort: ViewPort) => EditedSample): { show(): void } {
  installPlatform(pagePlatform)
  const view = element('view')
  const canvas = element('page') as HTMLCanvasElement
  const handles = [element('start'), element('end')] as const
  const textInput = new TextInputArea(document, { caretId: 'caret', keyElement: view })

  // The scale follows the current width of the view: 420 pixels for a sheet of 210 mm give 2. It
  // reads the sample, which is assigned only when createSample has returned, so a call from inside
  // createSample would throw.
  function pixelsPerMm(): number {
    return view.clientWidth / sample.width
  }

  // The page is 0 for every point, because all pages lie on one sheet with common coordinates.
  const viewPort = sheetViewPort(pixelsPerMm, {
    toScreen: ({ x, y }) => ({ x: x * pixelsPerMm(), y: y * pixelsPerMm() }),
    toPage: ({ x, y }) => ({ x: x / pixelsPerMm(), y: y / pixelsPerMm(), page: 0 }),
  })

  const sample = createSample(viewPort)
  const { width: sheetWidth } = sample
  // The text with the cursor. Closures below read this variable when they run, so they follow a
  // switch to another text. The cast relies on a list that is not empty.
  let [current] = sample.containers as readonly [CBlockContainer, ...CBlockContainer[]]
  let pointer = new PointerSelection(current)
  let isPressed = false

  /** Selection that belongs to an undo step. The container is included, because steps can change different ones. */
  interface KeptState {
    readonly container: CBlockContainer
    readonly state: SelectionState
  }

  // The history asks for the state through these functions and gets the text together with its
  // selection.
  const history = useHistory(
    new History({
      getSelectionState: (): KeptState => ({ container: current, state: getSelectionState(current) }),
      setSelectionState(savedState) {
        const { container, state } = savedState as KeptState
        // The text is switched before its selection is restored, so after an undo the cursor and
        // the keyboard are in the text to which the state belongs.
        current = container
        setSelectionState(current, state)
      },
      removeSelection: () => removeSelection(current),
      getAllParagraphs: () => [],
      getParagraphsByList: () => [],
    }),
  )

  // Runs a change as one undo step. The call of onEdited is inside the action, so what the sample
  // changes there is undone together with the step. The layout is renewed at once, while the
  // drawing is left to the text input.
  function run(description: number, step: () => void): boolean {
    history.runAction(description, () => {
      step()
      sample.onEdited?.(current)
    })
    sample.layOut()
    textInput.drawAfterInput(show)
    return true
  }

  function show(): void {
    // The layout comes first because the size of the canvas depends on the height of the sheet.
    sample.layOut()
    const scale = pixelsPerMm()
    sizeCanvas(canvas, sheetWidth * scale, sample.height * scale)
    const context = canvas.getContext('2d')
    if (!context) return
    // The size is read back from the canvas after sizeCanvas, since its pixels can differ from the
    // lengths on the screen that were passed in.
    const { width, height } = canvas
    const graphics = new CanvasGraphics(context, { width, height, widthMm: sheetWidth, heightMm: sample.height })
    if (sample.draw) sample.draw(graphics)
    else {
      for (const container of sample.containers) {
        // The keys are indexes of columns, and each is translated to its page before that page is
        // drawn.
        for (const page of container.columns.keys()) drawPage(container, container.pageOfColumn(page), graphics)
      }
    }
    showPlace()
  }

  // Updates cursor, selection and handles without drawing the text again. This is enough after a
  // move or a press, which change no content.
  function showPlace(): void {
    showCursor(current)
    showSelection(current)
    // Without a selection the bounds are missing, which hides both handles below.
    const bounds = isSelectionEmpty(current) ? undefined : getSelectionBounds(current)
    handles.forEach((handle, i) => {
      handle.hidden = bounds === undefined
      const rect = i === 0 ? bounds?.start : bounds?.end
      // The end handle of selected cells is at their right edge.
      const x = rect && (i === 0 ? rect.x : rect.x + rect.width)
      // The handle is a point at the lower edge of the line: a rectangle at y = 20 with a height
      // of 5 puts it at 25. The transform carries it along if the text is rotated or moved.
      if (rect && x !== undefined)
        placeBox(handle, { x, y: rect.y + rect.height, width: 0, height: 0 }, pixelsPerMm(), transformAtCursor(current))
    })
    textInput.move()
    textInput.refresh()
  }

  // These keys only move the cursor, or extend the selection with Shift, so they make no undo
  // step. The keys in edits change the text and go through run.
  const moves: Readonly<Record<string, (extend: boolean) => unknown>> = {
    ArrowLeft: extend => moveCursorLeft(current, { extend }),
    ArrowRight: extend => moveCursorRight(current, { extend }),
    ArrowUp: extend => moveCursorUp(current, { extend }),
    ArrowDown: extend => moveCursorDown(current, { extend }),
    Home: extend => moveCursorToStartOfLine(current, { extend }),
    End: extend => moveCursorToEndOfLine(current, { extend }),
  }
  const edits: Readonly<Record<string, () => unknown>> = {
    Enter: () => addNewParagraph(current),
    Backspace: () => removeSelected(current, 'backwards'),
    Delete: () => removeSelected(current, 'forwards'),
  }

  textInput.setTarget(
    new ContainerInput({
      // This is a function, not a value, because presses and undo can make another text the
      // current one.
      current: () => current,
      runUndoStep: run,
      keyDown({ key, shiftKey }) {
        const [move, edit] = [moves[key], edits[key]]
        if (edit) run(ActionDescription.Unnamed, edit)
        else if (move) {
          move(shiftKey)
          showPlace()
        }
        // The result tells whether the key was handled here. Other keys, such as letters, give
        // false.
        return edit !== undefined || move !== undefined
      },
    }),
  )

  // Turns a position in the window into mm on the sheet. With the canvas at 100 pixels from the
  // left and 2 pixels per mm, clientX = 300 gives 100 mm.
  function pointOf(event: MouseEvent): readonly [x: number, y: number] {
    const { left, top } = canvas.getBoundingClientRect()
    return [(event.clientX - left) / pixelsPerMm(), (event.clientY - top) / pixelsPerMm()]
  }

  function containerAt(x: number, y: number): CBlockContainer {
    // The point is converted to the coordinates of the text before the comparison. The right and
    // lower edges don't belong to a column, so a point between two touching columns is in just one
    // of them.
    const isIn = (container: CBlockContainer): boolean => {
      const point = toLocalPoint(container, x, y)
      return container.columns.some(
        ({ bounds: { left, top, right, bottom } }) =>
          left <= point.x && point.x < right && top <= point.y && point.y < bottom,
      )
    }
    // A press beside all texts keeps the current one, so there is always a text with the cursor.
    return (sample.containerAt ? sample.containerAt(x, y) : sample.containers.find(isIn)) ?? current
  }

  view.addEventListener('mousedown', event => {
    const [x, y] = pointOf(event)
    const pressed = containerAt(x, y)
    // The old text loses its selection before the switch, so two texts never show one at the same
    // time through a press.
    if (pressed !== current) removeSelection(current)
    current = pressed
    pointer = new PointerSelection(current)
    // The detail of the event is the number of clicks in a row, for example 2 for a double click.
    pointer.press(x, y, sample.pageAt(y, x, current), { presses: event.detail, extend: event.shiftKey })
    isPressed = true
    showPlace()
  })
  view.addEventListener('mousemove', event => {
    if (!isPressed) return
    const [x, y] = pointOf(event)
    // The text of the press stays in charge during a drag, also when the pointer is over another
    // one.
    pointer.move(x, y, sample.pageAt(y, x, current))
    showPlace()
  })
  view.addEventListener('mouseup', () => {
    isPressed = false
    pointer.release()
    textInput.focusAsNeeded()
  })
  handles.forEach((handle, i) => {
    // The handle captures the pointer, so it gets the moves even when the finger leaves it. A
    // fresh PointerSelection then takes hold of the end that this handle stands for.
    handle.addEventListener('pointerdown', event => {
      event.preventDefault()
      event.stopPropagation()
      handle.setPointerCapture(event.pointerId)
      pointer = new PointerSelection(current)
      pointer.grabHandle(i === 0 ? 'start' : 'end')
    })
    handle.addEventListener('pointermove', event => {
      // Moves without a captured pointer, such as a mouse that just passes over, are ignored.
      if (!handle.hasPointerCapture(event.pointerId)) return
      const [x, y] = pointOf(event)
      // The finger holds the part of the handle that is below the line.
      pointer.move(x, y - 4, sample.pageAt(y - 4, x, current))
      showPlace()
    })
    // A mousedown that reached the view would start a new press there and replace the selection
    // that is being dragged.
    handle.addEventListener('mousedown', event => event.stopPropagation())
  })

  // Shared by copy and paste, and independent of the current text, which makes it possible to copy
  // from one text to another.
  let copied: CSelectedFragment | undefined

  function paste(): void {
    // The selected text is removed before the place is looked up, because the removal changes
    // where the cursor is.
    removeSelectedText(current)
    const place = cursorPlaceIn(current)
    if (!place || !copied) return
    // The anchor marks the place inside the run for the insertion and is released as soon as that
    // is done.
    const anchor = new CParagraphNearPos(place.run, place.position)
    insertFragment(copied, anchor, false)
    anchor.release()
    // The fragment itself was inserted, not a copy of it, so it is given up here. Each copy can be
    // pasted once.
    copied = undefined
  }

  // The keys are ids of buttons. The commands of the sample come last, so one with the id "copy"
  // would replace the command above. Each of them runs as an undo step.
  const commands: Readonly<Record<string, () => void>> = {
    copy: () => void (copied = copySelected(current)),
    paste: () => void run(ActionDescription.Unnamed, paste),
    undo: () => void history.undo(),
    redo: () => void history.redo(),
    ...Object.fromEntries(
      Object.entries(sample.commands ?? {}).map(([id, command]) => [
        id,
        () => void run(ActionDescription.Unnamed, () => command(current)),
      ]),
    ),
  }
  for (const [id, command] of Object.entries(commands)) {
    element(id).addEventListener('click', () => {
      // Text that is still being composed by an input method is finished first, so the command
      // does not run in the middle of it.
      textInput.endComposition()
      command()
      // Undo and redo don't go through run, so the drawing is renewed here for every command.
      show()
    })
  }

  const fonts = new URL('../../assets/editor91/v104/fonts/gg/', location.href).href
  setFontSettings({ registryFile: `${fonts}AllFonts.js`, folder: `${fonts}fonts/`, refreshView: layOutWithNewFonts })
  textInput.moveInto('view')
  loadFontsForText('', layOutWithNewFonts)

  // Marks every block as changed, so that the layout in show measures the text again with the
  // fonts that have arrived. It is called after the first load and whenever the font settings ask
  // for a new view.
  function layOutWithNewFonts(): void {
    for (const container of sample.containers) for (const block of container.content) container.onElementChanged(block)
    show()
  }
  return { show }
}
