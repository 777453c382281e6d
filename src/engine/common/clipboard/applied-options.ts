import type { CSelectedFragment } from '../../word/blocks/selected-fragment'
import { runsOf } from '../../word/text/paragraph/paragraph-content'
import type { PlainTextLook } from './plain-text-paste'

/** Pasted text looks like what stands around it, but keeps what the text there says nothing about. Nobody knows the text yet. */
export function mergeFormatting(fragment: CSelectedFragment, { paragraph: around, run: ofText }: PlainTextLook): void {
  for (const paragraph of fragment.getParagraphs()) {
    if (around) paragraph.pr = paragraph.pr.copy().merge(around).share()
    if (!ofText) continue
    for (const run of runsOf(paragraph)) run.pr = run.pr.copy().merge(ofText).share()
    paragraph.markPr = paragraph.markPr.copy().merge(ofText).share()
  }
}
