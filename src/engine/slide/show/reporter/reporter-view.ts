/*
 * Splits the speaker's window between the slide, the notes and the toolbar, and refreshes the last
 * two from one callback whenever the shown slide changes.
 */
import { getText } from '../../../word/text/paragraph/paragraph-text'
import type { PresentationEditor } from '../../editor/presentation-editor'
import { findNotesBody } from '../../model/notes-page'
import type { ShowPlace } from '../show-place'
import type { ReporterMessage } from './reporter-messages'
import { ReporterToolbar } from './reporter-toolbar'

/** Adds the speaker's notes and the toolbar below the slide. Returns the toolbar. */
export function addReporterTools(
  editor: PresentationEditor,
  { root, stage }: ShowPlace,
  send: (message: ReporterMessage) => void,
): ReporterToolbar {
  // Has to match the top of the notes at 60%. Their bottom inset of 48px likewise equals the
  // toolbar's height.
  stage.style.bottom = '40%'
  const notes = root.ownerDocument.createElement('div')
  notes.id = 'dem_id_notes'
  notes.style.cssText =
    'position:absolute;inset:60% 0 48px;overflow:auto;padding:12px;white-space:pre-wrap;font:18px/1.4 sans-serif;touch-action:pan-y'
  root.append(notes)
  const toolbar = new ReporterToolbar(root, send)
  editor.zyl_registerCallback('zyl_onDemonstrationSlideChanged', index => {
    const { slides, props } = editor.presentation
    toolbar.slideChanged(index, slides.length, props.firstSlideNum ?? 1)
    // On the black screen `index` equals the number of slides, so there is no page and the notes
    // become empty, as for a slide without notes.
    const page = slides[index]?.notes
    const paragraphs = (page && findNotesBody(page)?.getParagraphs()) ?? []
    notes.textContent = paragraphs.map(paragraph => getText(paragraph).trimEnd()).join('\n')
  })
  return toolbar
}
