/*
 * Gives empty shapes of a diagram a prompt, kept in the text body beside the real content. The
 * wording comes from the data point that the shape shows, and the formatting from the shape's own
 * first paragraph. `CSmartArtDrawing.recalculate` runs this before the inherited recalculation, so
 * the stale marks set here are in place when that starts.
 */
import { isTextEmpty } from '../../word/blocks/text-queries'
import { createTextRun } from '../../word/text/fields/field-result'
import { isParagraph } from '../../word/text/layout/paragraph-spacing'
import { runsOf } from '../../word/text/paragraph/paragraph-content'
import { objectRegistry } from '../base/object-registry'
import { translate } from '../base/translate'
import { Stale } from '../drawing/objects/drawing-staleness'
import { Shape } from '../drawing/objects/shape/shape'
import { createShapeText } from '../drawing/objects/shape/shape-copy'
import { getRelationMaps } from './relation-maps'
import type { CSmartArtDrawing } from './smartart-drawing'

/** Updates the placeholder texts of empty shapes. They follow from the data and aren't part of the text. */
export function updatePlaceholderTexts(drawing: CSmartArtDrawing): void {
  const { art, drawingPart } = drawing
  const model = art.dataPart?.dataModel
  if (!model || !drawingPart) return
  const { sources } = getRelationMaps(model)
  for (const shape of drawingPart.allDrawings) {
    if (!(shape instanceof Shape)) continue
    const { textBody, textContent: text, props } = shape
    // Sources are sorted by `destOrd`, so a shape that shows several points takes its prompt from
    // the first one.
    const [source] = sources.get(props.modelId ?? '') ?? []
    if (!textBody || !source || (text && !isTextEmpty(text))) continue
    const promptText = source.point.prSet?.phldrT ?? translate('Text')
    const first = text?.content[0]
    const markPr = isParagraph(first) ? first.markPr : undefined
    const shown = textBody.prompt?.content[0]
    const [run] = isParagraph(shown) ? runsOf(shown) : []
    // Without this check, each recalculation would build a new prompt and mark the diagram stale
    // again. Formatting is compared by identity.
    if (run && run.pr === markPr && promptTexts.get(textBody) === promptText) continue
    promptTexts.set(textBody, promptText)
    const prompt = objectRegistry.withoutRegistration(() =>
      createShapeText(container => {
        const paragraph = container.createParagraph()
        if (isParagraph(first)) paragraph.pr = first.pr
        paragraph.fill([createTextRun(promptText, markPr)])
        return [paragraph]
      }),
    )
    prompt.owner = textBody
    textBody.prompt = prompt
    shape.markStale(Stale.Content)
    // Marks the diagram too, because the groups around it would not notice the change otherwise.
    drawing.markStale(Stale.Bounds)
  }
}

/**
 * Last prompt text by text body. The weak keys let entries go together with their text bodies.
 */
const promptTexts = new WeakMap<object, string>()
