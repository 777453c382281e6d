import type { GraphicObjectsController } from '../../common/drawing/control/controller'
import { DrawingInput } from '../../common/drawing/control/text/text-input'
import type { InputKind, TextAroundCaret, TextInputTarget } from '../../common/input/text-input/input-target'
import { CAsYouTypeCorrector } from '../../word/text/typing/as-you-type-corrector'
import { prepareTyping } from '../model/commands/text-input'
import type { CPresentation } from '../model/presentation'

/** Passes keyboard input to the page with the focus. */
export class SlideInput implements TextInputTarget {
  private readonly presentation: CPresentation
  private readonly corrector: CAsYouTypeCorrector
  private readonly inputs = new WeakMap<GraphicObjectsController, DrawingInput>()
  /** The input that was used last. It may still have a composition. */
  private last: DrawingInput | undefined = undefined

  constructor(presentation: CPresentation) {
    this.presentation = presentation
    this.corrector = new CAsYouTypeCorrector(presentation)
  }

  /** The input of the page with the focus, or undefined while the list of slides has the focus. */
  private get current(): DrawingInput | undefined {
    const { currentDrawings, focus } = this.presentation
    if (!currentDrawings || focus === 'thumbnails') return undefined
    const { controller } = currentDrawings
    let input = this.inputs.get(controller)
    if (!input) this.inputs.set(controller, (input = new DrawingInput(controller, this.corrector)))
    if (this.last !== input) this.last?.endComposition()
    return (this.last = input)
  }

  textAroundCaret(max: number): TextAroundCaret {
    return this.current?.textAroundCaret(max) ?? { before: '', after: '' }
  }

  replaceAroundCaret(before: number, after: number, text: string, composing: number): void {
    if (text !== '') prepareTyping(this.presentation)
    this.current?.replaceAroundCaret(before, after, text, composing)
  }

  endComposition(): void {
    this.last?.endComposition()
  }

  /** Takes the composed text as typed, without correcting it. */
  acceptComposed(): void {
    this.last?.acceptComposed()
  }

  keyDown(event: KeyboardEvent): boolean {
    return this.current?.keyDown(event) ?? false
  }

  /** Returns which keyboard input is expected. Without edited text, this is still "keys", so that shortcuts work. */
  inputKind(): InputKind {
    const kind = this.current?.inputKind() ?? 'none'
    return kind === 'none' ? 'keys' : kind
  }
}
