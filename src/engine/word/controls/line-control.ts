import { correctContent } from '../text/paragraph/content-correction'
import type { CParagraph } from '../text/paragraph/paragraph'
import { containerOf } from '../text/paragraph/paragraph-commands'
import { isTextRun } from '../text/cursor/content-pos'
import { kindOfControl, type CContentControlSettings } from './control-settings'
import { CInlineContentControl, type ControlPlace } from './inline-control'

/**
 * Replaces a control around a single paragraph, or around a cell with one paragraph, with a control in its line, so
 * that it is filled in like any other. Returns false if there is no control, if a section ends with the paragraph, or
 * if more paragraphs can be added to the control.
 */
export function putIntoLine(
  paragraph: CParagraph,
  settings: Readonly<CContentControlSettings> | undefined,
  place: ControlPlace,
): boolean {
  if (!settings || paragraph.sectPr) return false
  if (kindOfControl(settings) === 'plain' && !settings.isPlainText) return false
  const control = new CInlineContentControl(settings)
  control.place = place
  const items = paragraph.content.slice(0, -1)
  paragraph.takeOut(0, items.length)
  control.fill(items)
  paragraph.fill([control])
  correctContent(paragraph, 0, paragraph.content.length - 1, { keepsEmpty: true })
  return true
}

/**
 * Returns the control in a paragraph that surrounded the paragraph or cell in the file, if there is nothing else in it.
 */
export function controlAround({ content, parent }: CParagraph): CInlineContentControl | undefined {
  const items = content.slice(0, -1).filter(item => !isTextRun(item) || !item.isEmpty())
  const [control] = items
  if (items.length !== 1 || !(control instanceof CInlineContentControl) || !control.place) return undefined
  const text = containerOf(parent)
  const isAlone = control.place === 'block' || (text?.owner?.containerKind === 'cell' && text.content.length === 1)
  return isAlone ? control : undefined
}
