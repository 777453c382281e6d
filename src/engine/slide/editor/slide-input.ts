import type { GraphicObjectsController } from '../../common/drawing/control/controller'
import { DrawingInput } from '../../common/drawing/control/text-input'
import type { InputKind, TextAroundCaret, TextInputTarget } from '../../common/input/text-input/input-target'
import { CAsYouTypeCorrector } from '../../word/text/typing/as-you-type-corrector'
import { prepareTyping } from '../model/commands/text-input'
import type { CPresentation } from '../model/presentation'

/** Hands what is typed to the page with the focus. */
export class SlideInput implements TextInputTarget {
  private readonly presentation: CPresentation
  private readonly corrector: CAsYouTypeCorrector
  private readonly inputs = new WeakMap<GraphicObjectsController, DrawingInput>()
  /** Something may still be composed there. */
  private last: DrawingInput | undefined = undefined

  constructor(presentation: CPresentation) {
    this.presentation = presentation
    this.corrector = new CAsYouTypeCorrector(presentation)
  }

  /** That of the page with the focus; undefined while that is on the list of slides. */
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

  /** What is composed so far counts as typed, and isn't corrected. */
  takeComposed(): void {
    this.last?.takeComposed()
  }

  keyDown(event: KeyboardEvent): boolean {
    return this.current?.keyDown(event) ?? false
  }

  /** Keys also work where no text is edited. */
  inputKind(): InputKind {
    const kind = this.current?.inputKind() ?? 'none'
    return kind === 'none' ? 'keys' : kind
  }
}
