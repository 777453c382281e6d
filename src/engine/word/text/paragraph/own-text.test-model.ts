import { CInlineContainer } from '../containers/inline-container'
import { InlineDFH } from '../containers/inline-dfh'
import type { TextRequest } from '../run/run-text'

/** Text of its own kind, as an equation has it. */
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
