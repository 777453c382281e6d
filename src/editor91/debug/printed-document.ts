/**
 * Developer page that draws a page directly, from its print commands and from outlines. It also shows the marks that
 * help users to fill in a page.
 */

import { installPlatform, platform } from '../../engine/common/base/platform'
import { pagePlatform } from '../../engine/common/editor/page-platform'
import { CanvasGraphics } from '../../engine/common/graphics/canvas-graphics'
import { DocumentRenderer } from '../../engine/common/graphics/command-stream/document-renderer'
import { StreamPlayer } from '../../engine/common/graphics/command-stream/stream-player'
import type { FramedControl, FramedControlKind } from '../../engine/common/graphics/page-marks/framed-control'
import { TextPathDrawer } from '../../engine/common/drawing/text-path/text-path-drawer'
import { setFontSettings } from '../../engine/common/libfont/font-settings'
import '../../engine/word/editor/registrations'
import { WordEditor } from '../../engine/word/editor/word-editor'
import { drawDocumentPage } from '../../engine/word/layout/page-drawing'
import '../../engine/word/view/view-commands'
import { ContentControlTrack, TrackState } from '../../engine/word/view/content-control-track'
import { WordEditorPage } from '../../engine/word/view/word-editor-page'
import { samples } from './sample-files/documents'

/**
 * Draws the first page of a Word sample in three ways: directly, by playing back its print
 * commands, and from recorded outlines. Choosing a sample only loads it into the editor. The
 * drawing starts when the editor reports that the content is ready, because it needs the finished
 * pages. The three canvases are sized by the same rule, so that the results can be compared. The
 * same callback adds sample frames and insertion buttons to the editor's own view.
 */
const element = <Kind extends HTMLElement>(id: string) => document.querySelector<Kind>(`#${id}`)!

installPlatform(pagePlatform)
const fonts = new URL('../../assets/editor91/v104/fonts/gg/', location.href).href
setFontSettings({ registryFile: `${fonts}AllFonts.js`, folder: `${fonts}fonts/` })

const editor = new WordEditor()
const page = new WordEditorPage(editor, element('place'))
Object.assign(window, { editor })
const documents = samples.filter(({ documentType }) => documentType === 'word')
const choice = element<HTMLSelectElement>('sample')
choice.append(...documents.map(({ name }) => new Option(name)))

/** Clears a canvas and returns the graphics for drawing the first page of the document on it. */
function canvasFor(id: string): CanvasGraphics {
  const canvas = element<HTMLCanvasElement>(id)
  // The document must already have its first page, so this may run only after the content is
  // ready.
  const { width: widthMm, height: heightMm } = editor.document.pages[0]!
  // Uses twice the device's pixels for a finer picture. A canvas 300 wide on a screen with ratio 2
  // gets 1200 pixels, and a page of 210 by 297 mm then gets a height of 1200 * 297 / 210, rounded
  // to 1697.
  const width = Math.round(canvas.clientWidth * platform.screen.pixelRatio * 2)
  const height = Math.round((width * heightMm) / widthMm)
  // Setting the size clears a canvas and resets its context, so this has to come before the white
  // background is filled.
  Object.assign(canvas, { width, height })
  const context = canvas.getContext('2d')!
  context.fillStyle = '#fff'
  context.fillRect(0, 0, width, height)
  return new CanvasGraphics(context, { width, height, widthMm, heightMm }, { isThumbnail: true, hasFixedScale: true })
}

async function drawPages(): Promise<void> {
  const { document } = editor
  const renderer = new DocumentRenderer()
  // The print stream is read further down, so the renderer must have finished before the code goes
  // on.
  await renderer.drawWhenLoaded(() => page.view.buildPrintStream(renderer))
  drawDocumentPage(document, 0, canvasFor('direct'))

  // Plays back what the renderer has written, so this canvas shows the page as the print commands
  // describe it.
  const player = new StreamPlayer(renderer.stream.getData())
  player.nextPage()
  player.play(canvasFor('stream'))

  // The drawer takes the place of the graphics in the same page drawing, and collects outlines
  // between the begin and end calls. The result is read only after the end call.
  const drawer = new TextPathDrawer(document.theme)
  drawer.beginCommand('document')
  drawDocumentPage(document, 0, drawer)
  drawer.endCommand()
  const graphics = canvasFor('outlines')
  graphics.setIntegerGrid(false)
  drawer.finished?.draw(graphics, { theme: document.theme })
}

/**
 * Shows the frames of three content controls: one under the pointer, a list that is edited, and a picture. Also shows a
 * box with buttons for inserting objects.
 */
function showMarks(): void {
  const { tracks } = page.marks
  // The label also serves as the control's id, so the labels must differ. A mark with top 60
  // covers 60 to 68.
  const add = (label: string, kind: FramedControlKind, top: number, state: TrackState): void => {
    const box = { left: 30, right: 120, top, bottom: top + 8 }
    const control: FramedControl = {
      id: label,
      label,
      kind,
      color: { r: 58, g: 110, b: 165 },
      transform: undefined,
      // The control has a box on the first page only and returns an empty list for other pages, in
      // line with the page 0 given to its track.
      getBoxes: index => (index === 0 ? [box] : []),
    }
    tracks.add(new ContentControlTrack(control, state, { rects: [{ ...box, page: 0 }] }))
  }
  add('Name', 'plain', 60, TrackState.Hover)
  add('City', 'list', 80, TrackState.Active)
  add('Photo', 'picture', 100, TrackState.Active)
  // Closes the collection after all three tracks have been added.
  tracks.endCollection()
  const rect = { x: 30, y: 120, width: 150, height: 100 }
  page.marks.buttons.update([
    { id: 'frame', anchor: { page: 0, rect }, buttons: ['image', 'table', 'chart', 'video', 'smartart'] },
  ])
}

async function open(): Promise<void> {
  const { address } = documents[choice.selectedIndex]!
  // Nothing is drawn here. The callback for ready content does that.
  editor.zyl_openDocumentBytes(await platform.fetchBytes(new URL(address, location.href).href))
}

editor.zyl_registerCallback('zyl_onDocumentContentReady', () => {
  showMarks()
  // The page is marked as ready only after all three drawings are done, so a failure in one of
  // them leaves the mark out.
  void drawPages().then(() => (document.body.dataset.ready = 'true'))
})
editor.zyl_registerCallback('zyl_onPlaceholderButton', kind => (element('pressed').textContent = kind))
editor.zyl_registerCallback('zyl_onPrintUrl', address => void window.open(address))
choice.addEventListener('change', () => void open())
element('print').addEventListener('click', () => void editor.zyl_Print())
element('headers').addEventListener('click', () => {
  // Imitates a double click near the top of the first page, where the header lies. The release has
  // to follow, or the pointer would stay pressed.
  editor.pointer.down({ x: 40, y: 8, page: 0 }, { presses: 2 })
  editor.pointer.up()
})
void open()
