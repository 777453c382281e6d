/*
 * Times everyday edits, copying, writing and reading for a small and a large presentation, which
 * shows how the cost grows with the number of slides. Each presentation is built in memory with
 * the same shapes on each slide, and then handed to an editor as an opened document. The
 * measurements of one size share that editor, so typed letters, moved and added slides remain for
 * the steps after them. Only the last step leaves it alone and reads the written file into new
 * presentations.
 */
import { createCanvas } from '@napi-rs/canvas'
import { installTestFonts } from '../test/fonts'
import { runWithoutHistory } from '../src/engine/common/base/history/run-without-history'
import { objectRegistry } from '../src/engine/common/base/object-registry'
import { platform } from '../src/engine/common/base/platform'
import { readPptyFile, writePptyFile } from '../src/engine/common/binary/slide/ppty-file'
import { slidesToHtml } from '../src/engine/common/clipboard/slide-html'
import { createShape } from '../src/engine/common/drawing/objects/shape/shape-factory'
import { PresentationEditor } from '../src/engine/slide/editor/presentation-editor'
import '../src/engine/slide/editor/registrations'
import { createDefaultMaster, createDefaultNotesMaster } from '../src/engine/slide/model/default-master'
import { createSlide } from '../src/engine/slide/model/new-slide'
import { CPresentation, presentationLists } from '../src/engine/slide/model/presentation'
import { addDrawing } from '../src/engine/slide/model/slide-page'
import { measure } from './support/measure'

installTestFonts('gg')
// Node has no canvas of its own, so code that asks the platform for one gets it from this library.
// It must be set before slides are copied as pictures.
platform.createCanvas = (width, height) => createCanvas(width, height) as unknown as HTMLCanvasElement

const shapesOnSlide = 20

async function editorWith(slideCount: number): Promise<PresentationEditor> {
  const editor = new PresentationEditor()
  const { presentation } = editor
  // Builds the content as if it were loaded from a file, without entries in the history. The
  // masters go in before the slides, which take their layout from the master.
  objectRegistry.whileLoading(() =>
    runWithoutHistory(() => {
      const master = createDefaultMaster(presentation.size)
      presentationLists.slideMasters.insert(presentation, 0, [master])
      presentationLists.notesMasters.insert(presentation, 0, [createDefaultNotesMaster()])
      const slides = Array.from({ length: slideCount }, () => {
        const slide = createSlide(presentation, master.layouts[1]!)
        for (let shape = 0; shape < shapesOnSlide; shape++) {
          // Arranges the shapes in four rows of five. Shape 7 is at x = 80 and y = 30, and the
          // steps of 40 and 30 leave a gap of 4 between neighbours.
          const box = { x: (shape % 5) * 40, y: Math.floor(shape / 5) * 30, width: 36, height: 26 }
          addDrawing(slide, createShape('roundRect', box, { theme: slide.theme }))
        }
        return slide
      })
      presentationLists.slides.insert(presentation, 0, slides)
    }),
  )
  await editor.documentOpened()
  return editor
}

for (const slideCount of [5, 500]) {
  const editor = await editorWith(slideCount)
  const { presentation } = editor
  const name = `${slideCount} slides: `
  // Typed before the measurement, so the measured letters continue an existing text and the cost
  // of starting one is left out.
  editor.zyl_enterText('Title')
  measure(`${name}a typed letter`, () => void editor.zyl_enterText('x'), 100)
  // The direction is switched before it is used, so the first move goes down and the next one back
  // up. Moving one way only would soon reach the end of the small presentation.
  let direction: 'down' | 'up' = 'up'
  measure(`${name}a moved slide`, () => editor.zyl_moveSlides((direction = direction === 'up' ? 'down' : 'up')), 50)
  measure(`${name}a new slide`, () => editor.AddSlide(), 20)
  // Takes at most 100 slides. The small presentation has fewer, but more than its first five,
  // since the step above has added some, so the label states the actual number.
  const copied = presentation.slides.slice(0, 100)
  measure(`${name}${copied.length} slides copied as pictures`, () => slidesToHtml(copied), 3)
  measure(`${name}another theme`, () => editor.zyl_setTheme(direction === 'up' ? 1 : 2), 3)
  measure(`${name}written`, () => void writePptyFile(presentation), 5)
  // Written once outside the measurement, so that opening is timed alone. Each run reads into a
  // new, empty presentation.
  const payload = writePptyFile(presentation)
  measure(`${name}opened`, () => readPptyFile(payload, new CPresentation()), 5)
}
