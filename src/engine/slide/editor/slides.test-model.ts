/*
 * Builds small presentations for the editor tests and turns their content back into plain strings
 * that are easy to compare. editorWithSlides first gives the editor a default master and notes
 * master, because layoutOf, which picks the layout of each new slide, searches the first master.
 * The texts then go through write, and textsOf and describeSlides read them back drawing by
 * drawing. Content built this way stays outside the undo history.
 */
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { objectRegistry } from '../../common/base/object-registry'
import { ClipboardDataType, CopiedData } from '../../common/clipboard/clipboard-kinds'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { Shape } from '../../common/drawing/objects/shape/shape'
import { addTextContent, createShape } from '../../common/drawing/objects/shape/shape-factory'
import type { ClipboardClient } from '../../common/editor/clipboard/clipboard-base'
import { typeTextIn } from '../../word/blocks/container-typing'
import { isParagraph } from '../../word/text/layout/paragraph-spacing'
import { insertContentItem } from '../../word/text/paragraph/paragraph-content'
import { getText } from '../../word/text/paragraph/paragraph-text'
import { PresentationEditor } from './presentation-editor'
import { createDefaultMaster, createDefaultNotesMaster } from '../model/default-master'
import { createSlide } from '../model/new-slide'
import { CPresentation, presentationLists } from '../model/presentation'
import type { PresentationView } from '../model/presentation-view'
import type { Slide } from '../model/slide'
import { SlideLayoutType } from '../model/slide-codes'
import { createSlideField } from '../model/slide-fields'
import type { SlideLayout } from '../model/slide-layout'
import type { SlidePage } from '../model/slide-page'

/** View that shows nothing. Tests override what they listen to. */
export const silentView: PresentationView = {
  notesWidth: 100,
  getViewPort: () => undefined,
  getDrawingView: () => undefined,
  pagesChanged() {},
  pageListChanged() {},
  currentPageChanged() {},
  selectedPagesChanged() {},
}

/** Returns a shape whose text is the number of its slide. */
export function shapeWithNumber(): Shape {
  const shape = createShape('rect', { x: 0, y: 0, width: 30, height: 20 }) as Shape
  const [paragraph] = addTextContent(shape).content
  // The number is a field and not fixed text, so one shape on a master can show "1" on the first
  // slide and "2" on the next.
  if (isParagraph(paragraph)) insertContentItem(paragraph, 0, createSlideField('slidenum'))
  return shape
}

/** Enters text into a drawing, at the cursor. */
export function write(drawing: GraphicObjectBase | undefined, text: string): void {
  // Anything that is not a Shape, also undefined, is skipped silently. A text without a matching
  // drawing is therefore lost and raises no error.
  if (drawing instanceof Shape) typeTextIn(addTextContent(drawing), text)
}

export function layoutOf({ slideMasters }: CPresentation, type: keyof typeof SlideLayoutType): SlideLayout {
  // Searches the first master only. The assertion at the end hides a miss, so a type without a
  // layout gives undefined to the caller.
  return slideMasters[0]!.layouts.find(({ props }) => props.type === SlideLayoutType[type])!
}

/** Copies what is selected in an editor of any kind. */
export function copy(editor: Pick<ClipboardClient, 'fillCopyData'>): CopiedData {
  const copied = new CopiedData()
  editor.fillCopyData(copied, ClipboardDataType.Text | ClipboardDataType.Html | ClipboardDataType.Internal)
  return copied
}

/** Returns an editor with one slide for each pair of title and text, such as `['Title', 'text']`. */
export async function editorWithSlides(...slides: readonly (readonly string[])[]): Promise<PresentationEditor> {
  const editor = new PresentationEditor()
  // Nothing built in here can be undone, so a test that undoes until canUndo() is false ends at
  // exactly these slides.
  objectRegistry.whileLoading(() =>
    runWithoutHistory(() => {
      const { presentation } = editor
      presentationLists.slideMasters.insert(presentation, 0, [createDefaultMaster(presentation.size)])
      presentationLists.notesMasters.insert(presentation, 0, [createDefaultNotesMaster()])
      for (const texts of slides) {
        const slide = createSlide(presentation, layoutOf(presentation, 'obj'))
        // Texts are matched to drawings by position: 'One' goes to the title at index 0 and 'text'
        // to the body at index 1. A shorter list leaves the remaining placeholders empty.
        texts.forEach((text, index) => write(slide.drawings[index], text))
        presentationLists.slides.insert(presentation, presentation.slides.length, [slide])
      }
    }),
  )
  // Runs outside both wrappers, once the masters and slides are in place.
  await editor.documentOpened()
  return editor
}

export function textsOf({ drawings }: Pick<SlidePage, 'drawings'>): string[] {
  // Gives one string for each drawing, so indexes match those of the drawings, and one without
  // paragraphs gives ''. Paragraphs 'a' and 'b' become 'a¶b', without white space at their ends.
  return drawings.map(drawing =>
    (drawing.getParagraphs?.() ?? []).map(paragraph => getText(paragraph).trimEnd()).join('¶'),
  )
}

/** Returns the layout name and the texts of each slide: "Title and Content: One | text". */
export function describeSlides({ slides }: CPresentation): string[] {
  return slides.map((slide: Slide) => `${slide.layout?.props.name}: ${textsOf(slide).join(' | ')}`)
}
