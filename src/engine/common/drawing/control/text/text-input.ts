import { ContainerInput } from '../../../../word/blocks/container-input'
import type { KeyPress } from '../../../../word/blocks/text-keys'
import type { CAsYouTypeCorrector } from '../../../../word/text/typing/as-you-type-corrector'
import type { InputKind, TextAroundCaret, TextInputTarget } from '../../../input/text-input/input-target'
import type { GraphicObjectsController } from '../controller'
import { pressDrawingKey } from '../gestures/drawing-keys'
import { isTextProtected } from '../selection/selection'
import { runTextCommand, scrollToTextCursor, typeText } from './text-commands'
import { getEditedText } from './text-target'

/**
 * Receives typed text while drawings are selected. The text is inserted into the edited text, or into that of the only
 * selected drawing.
 */
export class DrawingInput implements TextInputTarget {
  private readonly controller: GraphicObjectsController
  private readonly input: ContainerInput

  constructor(controller: GraphicObjectsController, corrector?: CAsYouTypeCorrector) {
    this.controller = controller
    this.input = new ContainerInput({
      current: () => getEditedText(controller),
      runUndoStep: (description, step) =>
        runTextCommand(controller, step, { description, skipsLock: controller.owner.typesTogether === true }),
      typeFirst: (description, text) => typeText(controller, text, description),
      keyDown: press => pressDrawingKey(controller, press),
      ...(corrector && { corrector }),
    })
  }

  /**
   * Returns "keys" if a drawing is selected but its text isn't edited or is protected, so that the soft keyboard stays
   * closed.
   */
  inputKind(): InputKind {
    const { controller } = this
    if (getEditedText(controller)) return isTextProtected(controller) ? 'keys' : 'text'
    return controller.selectedDrawings.length > 0 ? 'keys' : 'none'
  }

  keyDown(press: KeyPress): boolean {
    const isUsed = this.input.keyDown(press)
    if (isUsed) scrollToTextCursor(this.controller)
    return isUsed
  }

  textAroundCaret(max: number): TextAroundCaret {
    return this.input.textAroundCaret(max)
  }

  replaceAroundCaret(before: number, after: number, text: string, composing: number): void {
    this.input.replaceAroundCaret(before, after, text, composing)
    scrollToTextCursor(this.controller)
  }

  endComposition(): void {
    this.input.endComposition()
  }

  /** Treats the text composed so far as typed, without correcting it. */
  acceptComposed(): void {
    this.input.acceptComposed()
  }
}
