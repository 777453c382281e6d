import { CInlineContainer } from '../containers/inline-container'
import { InlineDFH } from '../containers/inline-dfh'
import type { TextRequest } from '../run/run-text'

/** A container with text that is not part of the ordinary text, like that of an equation. */
export class OwnText extends CInlineContainer {
  readonly itemKind = 'equation'
  readonly classNumber = InlineDFH.Hyperlink
  readonly hasOwnText = true
  readonly allowsHyperlink = false
  readonly refusesDrawings = true

  createAlike(): OwnText {
    return new OwnText()
  }

  override collectText(request: TextRequest): void {
    if (request.Math !== false) super.collectText(request)
  }

  protected writeOwn(): void {}
  protected readOwn(): void {}
}
