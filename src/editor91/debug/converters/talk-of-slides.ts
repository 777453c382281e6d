import { runWithoutHistory } from '../../../engine/common/base/history/run-without-history'
import { objectRegistry } from '../../../engine/common/base/object-registry'
import { writePptyFile } from '../../../engine/common/binary/slide/ppty-file'
import { Shape } from '../../../engine/common/drawing/objects/shape/shape'
import { addTextContent } from '../../../engine/common/drawing/objects/shape/shape-factory'
import { createDefaultMaster } from '../../../engine/slide/model/default-master'
import { createSlide } from '../../../engine/slide/model/new-slide'
import { CPresentation, presentationLists } from '../../../engine/slide/model/presentation'
import { typeTextIn } from '../../../engine/word/blocks/container-typing'
import '../../../engine/word/text/registrations'

/**
 * Creates a presentation. Each slide is a list of two texts: its title, and a text in which each line is a bullet
 * point. On the first slide, the second text is the subtitle. With an empty list, there are no slides.
 */
export function talkOfSlides(slides: readonly (readonly string[])[] = [[]]): Uint8Array {
  return objectRegistry.whileLoading(() =>
    runWithoutHistory(() => {
      const talk = new CPresentation()
      const master = createDefaultMaster(talk.size)
      presentationLists.slideMasters.insert(talk, 0, [master])
      for (const [index, texts] of slides.entries()) {
        const layout = master.layouts[Math.min(index, 1)]!
        const slide = createSlide(talk, layout)
        for (const [drawingIndex, text] of texts.entries()) {
          const drawing = slide.drawings[drawingIndex]
          if (drawing instanceof Shape) typeTextIn(addTextContent(drawing), text)
        }
        presentationLists.slides.insert(talk, index, [slide])
      }
      return writePptyFile(talk)
    }),
  )
}
