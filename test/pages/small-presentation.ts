import type { Frame } from 'playwright-core'
import { createOneSlide } from '../../src/editor91/debug/sample-files/talk'
import { readPptyFile, writePptyFile } from '../../src/engine/common/binary/slide/ppty-file'
import { CPresentation } from '../../src/engine/slide/model/presentation'
import type { PresentationEditor } from '../../src/engine/slide/editor/presentation-editor'
import { titleOf } from '../../src/engine/slide/model/slide-titles'

/** Returns the payload of a presentation with a single slide that has this title. The payload is plain text. */
export const presentationTitled = (title: string): string =>
  new TextDecoder().decode(writePptyFile(createOneSlide(title)))

/** Returns the titles in a payload that the app received as a data URL. */
export function titlesIn(dataAddress: string): readonly string[] {
  const bytes = Uint8Array.from(Buffer.from(dataAddress.slice(dataAddress.indexOf(',') + 1), 'base64'))
  const presentation = new CPresentation()
  readPptyFile(bytes, presentation)
  return presentation.slides.map(titleOf)
}

interface EditorWindow {
  readonly Zyl?: { readonly editor: PresentationEditor }
}

/** Waits until the frame shows its presentation. */
export async function presentationIsOpen(frame: Frame): Promise<void> {
  await frame.waitForFunction(() => (window as EditorWindow).Zyl?.editor.isDocumentOpen)
}

/** Taps the title of the current slide, and replaces it with `title`. */
export async function writeTitle(frame: Frame, title: string): Promise<void> {
  await presentationIsOpen(frame)
  const position = await frame.evaluate(() => {
    const { editor } = (window as EditorWindow).Zyl!
    const { left, top, right, bottom } = editor.presentation.currentPage!.drawings[0]!.bounds
    return editor.page!.slide.toScreen({ x: (left + right) / 2, y: (top + bottom) / 2 })
  })
  await frame.locator('#slide_touch_area').tap({ position })
  await frame.page().keyboard.press('Control+a')
  await frame.page().keyboard.type(title)
}
