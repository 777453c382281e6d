/*
 * Builds paragraphs with content controls for tests, in the state that the given settings and text
 * describe.
 */
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import type { Document } from '../document/document'
import { insertItems } from '../text/containers/item-rows'
import { correctContent } from '../text/paragraph/content-correction'
import { textElements } from '../text/run/run-content'
import { CTextRun } from '../text/run/text-run'
import { CContentControlSettings } from './control-settings'
import { CInlineContentControl } from './inline-control'

/** Adds a control at the end of a paragraph. Without `text` it shows its placeholder. */
export function addControl(
  document: Document,
  settings: ConstructorParameters<typeof CContentControlSettings>[0],
  text?: string,
  paragraph = document.paragraphs[0]!,
): CInlineContentControl {
  // Setting up the test leaves no undo step behind, so a test that undoes something only meets its
  // own changes.
  return runWithoutHistory(() => {
    const control = new CInlineContentControl(new CContentControlSettings(settings).share())
    const run = new CTextRun(paragraph)
    run.fill(textElements(text ?? ''))
    control.fill([run])
    // Goes before the last item of the paragraph, which has to stay last.
    insertItems(paragraph, paragraph.content.length - 1, [control])
    // An empty string isn't the same as no text: it gives an empty control without a placeholder.
    if (text === undefined) control.fillWithPlaceholder()
    correctContent(paragraph, 0, paragraph.content.length - 1, { keepsEmpty: true })
    return control
  })
}
