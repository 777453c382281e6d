/*
 * Paints an image icon over each picture form of a page that still shows its placeholder or has
 * just been pressed. `press` remembers the form and asks for a new overlay; `draw` then goes
 * through the drawings that the layout has for the page and finds the form of each. Nothing is
 * painted unless the editor permits filling in forms.
 */
import { platform } from '../../common/base/platform'
import type { SeenPage } from '../../common/graphics/page-marks/button-group'
import { paintButtonIcon } from '../../common/graphics/page-marks/button-icons'
import type { OverlayCanvas } from '../../common/graphics/overlay-canvas'
import { kindOfControl } from '../controls/control-settings'
import { controlsAround, controlsInParagraph } from '../controls/form-list'
import type { CInlineContentControl } from '../controls/inline-control'
import { drawingsOf } from '../drawings/drawings-manager'
import type { CParagraphDrawing } from '../text/floating/paragraph-drawing'
import { colorOfFrame } from './control-look'
import type { WordEditorPage } from './word-editor-page'

/** Size of an icon, in layout pixels. */
const iconSize = 20

/** Icons in the middle of forms that ask for a picture. */
export class PictureFormIcons {
  private readonly page: WordEditorPage
  /** Form that the user has just touched. Its icon is highlighted. */
  private pressed: CInlineContentControl | undefined = undefined

  constructor(page: WordEditorPage) {
    this.page = page
  }

  press(control: CInlineContentControl | undefined): void {
    // Pressing the same form again causes no redraw. Undefined takes the highlight away.
    if (control === this.pressed) return
    this.pressed = control
    this.page.mark('overlay')
  }

  draw(overlay: OverlayCanvas, index: number, { rect, width, height }: SeenPage): void {
    const { editor } = this.page
    const lists = editor.permits('fillForm') ? drawingsOf(editor.document)?.layout.listsOf(index) : undefined
    if (!lists) return
    const size = iconSize * platform.screen.pixelRatio
    for (const { drawing, x, y } of [...lists.all, ...lists.headerFooter.all]) {
      const form = pictureFormOf(drawing)
      // The check for undefined matters: without it, a drawing without a form would equal
      // `pressed` while nothing is pressed.
      const isPressed = form !== undefined && form === this.pressed
      // Drawings without a form end here too, so `form` is defined below. A pressed form keeps its
      // icon even when it no longer shows a placeholder.
      if (!isPressed && !form?.isPlaceholder()) continue
      const { Width = 0, Height = 0 } = drawing.extent ?? {}
      // Scales the middle of the drawing from page units to device pixels. On a page 200 wide that
      // is shown 800 pixels wide, a drawing at 50 with a width of 20 has its middle at 60, which
      // is pixel 240; an icon of 40 pixels then starts at 220 from the page's left.
      const left = rect.x + ((x + Width / 2) * rect.width) / width - size / 2
      const top = rect.y + ((y + Height / 2) * rect.height) / height - size / 2
      const { r, g, b } = colorOfFrame(form)
      overlay.checkRect(left, top, size, size)
      overlay.paint(context => {
        context.globalAlpha = 1
        context.fillStyle = `rgb(${r},${g},${b})`
        if (isPressed) context.fillRect(left, top, size, size)
        paintButtonIcon(context, 'image', left, top, size, isPressed)
      })
    }
  }
}

/** Returns the form for a picture that belongs to a drawing. The drawing is the picture of the form or its box. */
function pictureFormOf({ holdsForm, graphic, run }: CParagraphDrawing): CInlineContentControl | undefined {
  // A drawing that is the box of a form has the control in its first paragraph. Otherwise, or if
  // the box has no paragraph, the control is looked for around the drawing's own run.
  const [paragraph] = holdsForm ? (graphic?.getParagraphs?.() ?? []) : []
  const [form] = paragraph ? controlsInParagraph(paragraph) : controlsAround(run)
  return form?.isForm && kindOfControl(form.settings) === 'picture' ? form : undefined
}
