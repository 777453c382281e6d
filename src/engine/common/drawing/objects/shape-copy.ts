/*
 * Copies a shape into another one so that each has its own text. `copyInto` first takes over the
 * general properties, then replaces the text body and text box with copies. The content of a text
 * body is built by `createShapeText`, which can also create a text without given elements.
 */
import { runWithoutHistory } from '../../base/history/run-without-history'
import type { CBlockContainer } from '../../../word/blocks/block-container'
import { copyContainer } from '../../../word/blocks/container-copy'
import type { BlockElement } from '../../../word/text/block-element'
import { copyDrawingProps, type DrawingCopyOptions } from './copy-options'
import type { Shape } from './shape'
import { CShapeTextBody } from './shape-text-body'
import { CShapeTextContent } from './shape-text-content'

/** Fills a new shape with all that this one holds, and with copies of its text. */
export function copyInto<Target extends Shape>(source: Shape, target: Target, options?: DrawingCopyOptions): Target {
  copyDrawingProps(source, target, options)
  const { txBody, textBox } = source.props
  if (txBody || textBox) {
    const props = target.props.copy()
    props.txBody = txBody && copyTextBody(txBody)
    // The text box is copied for `target` with history off, as `createShapeText` does for the
    // content of a text body.
    props.textBox = textBox && runWithoutHistory(() => copyContainer(textBox, {}, target))
    target.props = props.share()
    target.takeText()
  }
  return target
}

export function copyTextBody(body: CShapeTextBody): CShapeTextBody {
  const props = body.props.copy()
  const { content } = body
  // Each element is copied for the new text, and one whose copy yields nothing is left out.
  props.content = content && createShapeText(copy => content.content.flatMap(element => element.copy({}, copy) ?? []))
  return new CShapeTextBody(props)
}

/** A new text of a shape, which nobody knows yet, so that filling it is no change. */
export function createShapeText(
  createElements: (text: CBlockContainer) => readonly BlockElement[] = () => [],
): CShapeTextContent {
  return runWithoutHistory(() => {
    const text = new CShapeTextContent()
    const elements = createElements(text)
    // Without elements, the text keeps the content it was created with. Otherwise that content is
    // taken out first, so that it doesn't remain after the inserted elements.
    if (elements.length > 0) {
      text.takeOut(0, text.content.length)
      text.putIn(0, elements)
    }
    return text
  })
}
