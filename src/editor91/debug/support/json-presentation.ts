/*
 * Reads the bytes of a presentation into a new editor, shows it on a slide page and returns the
 * sample with one operation that turns content into JSON and one that turns JSON into content.
 * Both work on the presentation that the editor owns, so text from `read` can go back into the
 * same file through `insert`. Inserting parses the text and changes the model inside one Paste
 * action.
 */
import { readPptyFile } from '../../../engine/common/binary/slide/ppty-file'
import { GraphicObjectBase } from '../../../engine/common/drawing/objects/graphic-object-base'
import { writeDrawing } from '../../../engine/common/json/drawing-forms'
import { CJsonReader } from '../../../engine/common/json/json-reader'
import { CJsonWriter } from '../../../engine/common/json/json-writer'
import { readJson } from '../../../engine/common/json/read-json'
import { writeSlideRange } from '../../../engine/common/json/slides/pages'
import { PresentationEditor } from '../../../engine/slide/editor/presentation-editor'
import '../../../engine/slide/editor/registrations'
import { runAction } from '../../../engine/slide/model/actions'
import { copySelection } from '../../../engine/slide/model/commands/copy-selection'
import { selectPlaced } from '../../../engine/slide/model/commands/place-objects'
import { insertSlides } from '../../../engine/slide/model/commands/slide-list'
import type { CPresentation } from '../../../engine/slide/model/presentation'
import { Slide } from '../../../engine/slide/model/slide'
import { SlideAction } from '../../../engine/slide/model/slide-dfh'
import { addDrawing } from '../../../engine/slide/model/slide-page'
import { SlideEditorPage } from '../../../engine/slide/view/slide-editor-page'
import '../../../engine/slide/view/view-commands'
import type { JsonSample } from '../json'

export function openSample(bytes: Uint8Array<ArrayBuffer>, container: HTMLElement): JsonSample {
  const editor = new PresentationEditor()
  const { presentation } = editor
  readPptyFile(bytes, presentation)
  return {
    editor,
    page: new SlideEditorPage(editor, container),
    /** Returns the first selected drawing as JSON, or the current slide if none is selected. */
    read() {
      // The first drawing of the selection is written and further ones are ignored. With no
      // selected drawing, `drawing` is undefined and the slide is written.
      const [drawing] = copySelection(presentation).drawings
      const { currentIndex: index } = presentation
      if (drawing) return writeDrawing(new CJsonWriter(), drawing)
      // The range starts and ends at the same index, so with `currentIndex` 2 it is 2 to 2, which
      // is one slide.
      return writeSlideRange(new CJsonWriter(), presentation, index, index, { layouts: true, masters: true })
    },
    // In the callback, `insert` is the function of the module, not this property.
    insert: json => void runAction(presentation, SlideAction.Paste, () => insert(presentation, json)),
  }
}

function insert(presentation: CPresentation, json: string): void {
  const content = readJson(new CJsonReader({ presentation }), json)
  const { currentPage, currentDrawings, currentIndex } = presentation
  // A drawing needs a current page and its drawings. If either is missing, the drawing also fails
  // the array test below and nothing changes.
  if (content instanceof GraphicObjectBase && currentPage && currentDrawings) {
    addDrawing(currentPage, content)
    selectPlaced(currentDrawings, [content])
  } else if (Array.isArray(content)) {
    // New slides go directly after the current one: with `currentIndex` 2 they start at index 3.
    // Items of the list that are not slides are left out.
    insertSlides(
      presentation,
      currentIndex + 1,
      content.filter(item => item instanceof Slide),
    )
  }
}
