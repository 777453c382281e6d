/*
 * Checks what opening a presentation waits for. Code for frame contents that is loaded later has
 * to arrive before the document is ready, and so do the bullet fonts of the first slide, while the
 * fonts of other slides must not delay it. The tests control both kinds of loading themselves:
 * registerContent provides the frame code, and serveFonts answers requests from local files,
 * records them and can leave some unanswered.
 */
import { readFileSync } from 'node:fs'
import { beforeEach, expect, test, vi } from 'vitest'
import { BulletFontType, BulletType } from '../../common/base/constants/drawing-codes'
import { platform } from '../../common/base/platform'
import { resetEngine } from '../../common/base/reset-engine'
import { registerFrameContent, registerLaterFrameContent } from '../../common/binary/drawing/frame-records'
import { KeptDrawing } from '../../common/binary/drawing/kept-drawing'
import { readPptyFile, writePptyFile } from '../../common/binary/slide/ppty-file'
import { parseTextEnvelope, writeTextEnvelope } from '../../common/binary/text-envelope'
import { CBullet, CBulletFont, CBulletType } from '../../common/drawing/format/bullets'
import type { DrawingKind, GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { setFontSettings } from '../../common/libfont/font-settings'
import type { CParagraph } from '../../word/text/paragraph/paragraph'
import { CParagraphProps } from '../../word/text/props/paragraph-props'
import { CPresentation } from '../model/presentation'
import { SlideAction } from '../model/slide-dfh'
import { addDrawing } from '../model/slide-page'
import { describeSlides, editorWithSlides } from './slides.test-model'

beforeEach(() => {
  resetEngine()
  // The files compared below are written one after the other, so a running clock could make their
  // bytes differ.
  platform.now = () => 0
})

/** Content types of frames: the code for `written` is loaded from the start, the code for `read` later. */
const contentTypes = { written: 0x5a, read: 0x5b }
/**
 * Written as the whole content of a frame, so that the frame can be found again in the bytes of
 * the file.
 */
const mark = Uint8Array.from([7, 77, 177, 7])

class LaterDrawing extends KeptDrawing {
  override get kind(): DrawingKind {
    return 'chart'
  }
}

/**
 * Registers a content type and returns the function that creates its drawings. Both types use the
 * same class, so each registration remembers the drawings it created, and that decides under which
 * type a drawing is saved.
 */
function registerContent(type: number): () => GraphicObjectBase {
  const drawings = new WeakSet<GraphicObjectBase>()
  const create = (): GraphicObjectBase => {
    const drawing = new LaterDrawing()
    drawings.add(drawing)
    return drawing
  }
  registerFrameContent(type, {
    create,
    isHeldBy: drawing => drawings.has(drawing),
    // Nothing has to be taken from the content, because the mark is the same for all drawings.
    read: () => {},
    write: ({ stream }) => stream.writeBytes(mark),
  })
  return create
}

test('a slide waits for code that is loaded later, and nothing else is read twice', async () => {
  const editor = await editorWithSlides(['One'], ['Two', 'with a chart'], ['Three'])
  const { presentation } = editor
  const create = registerContent(contentTypes.written)
  presentation.runAction(SlideAction.Unnamed, () => addDrawing(presentation.slides[1]!, create()))
  const described = describeSlides(presentation)
  const bytes = parseTextEnvelope(writePptyFile(presentation)).readBytes(Infinity)
  const lengthBytes = 4
  // A type byte and four bytes of length precede the content: with the mark at 105, the type is at
  // 100. If the mark were missing, the index would be negative and the next check would fail.
  const typeAt = Buffer.from(bytes).indexOf(mark) - lengthBytes - 1
  expect(bytes[typeAt]).toBe(contentTypes.written)
  // No code is registered for this type yet, so the file now needs code that is still to be
  // loaded.
  bytes[typeAt] = contentTypes.read
  const file = writeTextEnvelope('PPTY', bytes)

  const load = vi.fn(async () => registerContent(contentTypes.read))
  registerLaterFrameContent(contentTypes.read, load)
  const createPresentation = vi.spyOn(editor, 'createPresentation')
  // Registered before the file is opened, so that the event cannot be missed.
  const ready = new Promise<void>(done => editor.zyl_registerCallback('zyl_onDocumentContentReady', done))
  editor.zyl_openDocumentBytes(file)
  await ready
  // A second call would mean that waiting for the code had started the reading all over again.
  expect(createPresentation).toHaveBeenCalledTimes(1)
  expect(describeSlides(editor.presentation)).toEqual(described)
  expect(editor.presentation.slides[1]!.drawings.at(-1)?.kind).toBe('chart')
  // By now the code is there, so this presentation is read in one go. Equal bytes show that the
  // interrupted reading lost and doubled nothing.
  const atOnce = new CPresentation()
  readPptyFile(file, atOnce)
  expect(Buffer.from(writePptyFile(editor.presentation)).equals(writePptyFile(atOnce))).toBe(true)
})

/**
 * Relative to the working directory, so the tests have to be run from the folder that contains
 * public.
 */
const served = 'public/assets/editor91/v104/fonts/cn'

/**
 * Serves the fonts of the app and returns the list of requested addresses. Requests for which `answers` returns false
 * never end.
 */
function serveFonts(answers = (_url: string): boolean => true): string[] {
  const requests: string[] = []
  platform.fetchText = async () => readFileSync(`${served}/AllFonts.js`, 'utf8')
  platform.fetchBytes = async url => {
    // Noted before the answer, so that requests that never end are listed too.
    requests.push(url)
    if (!answers(url)) await new Promise(() => {})
    return new Uint8Array(readFileSync(`${served}/${url}`))
  }
  setFontSettings({ folder: 'fonts/' })
  return requests
}

function addBullet(paragraph: CParagraph, typeface: string): void {
  const bullet = new CBullet({
    bulletType: new CBulletType({ type: BulletType.character, char: '•' }),
    bulletFont: new CBulletFont({ type: BulletFontType.explicit, typeface }),
  })
  paragraph.pr = new CParagraphProps({ Bullet: bullet }).share()
}

/**
 * The second drawing holds the second text given for a slide, so the slide must have been created
 * with at least two.
 */
const textOf = ({ slides }: CPresentation, slide: number): CParagraph =>
  slides[slide]!.drawings[1]!.getParagraphs!()[0]!

test('the first slide is laid out only once, because the fonts of its bullets are loaded first', async () => {
  const requests = serveFonts()
  const editor = await editorWithSlides(['One', 'text'])
  // Drops the requests made while the editor was created. The array must stay the same one, as
  // fetchBytes adds to it.
  requests.length = 0
  addBullet(textOf(editor.presentation, 0), 'Courier New')
  const refreshView = vi.fn<() => void>()
  setFontSettings({ refreshView })
  await editor.documentOpened()
  expect(requests).toEqual(['fonts/002.json'])
  // Lets callbacks that are already waiting run first, since a refresh could still follow the
  // opening.
  await new Promise(done => setTimeout(done))
  expect(refreshView).not.toHaveBeenCalled()
})

test('a presentation opens before the fonts of its other slides are loaded', async () => {
  const late = 'fonts/010.json'
  const requests = serveFonts(url => url !== late)
  const editor = await editorWithSlides(['One', 'text'], ['Two', 'text'])
  addBullet(textOf(editor.presentation, 0), 'Courier New')
  addBullet(textOf(editor.presentation, 1), 'SimSun')
  // If opening waited for the font that never arrives, this line would not finish and the test
  // would time out.
  await editor.documentOpened()
  expect(editor.presentation.currentIndex).toBe(0)
  // The font of the second slide may be requested only after opening has finished, so the list is
  // checked repeatedly.
  await expect.poll(() => requests).toContain(late)
})
