/*
 * Checks what a pasted slide brings with it and what a copied layout keeps. The first test copies
 * a slide whose master has a picture background and a logo, then pastes the same clipboard data
 * repeatedly into three editors, counting masters and layouts after the pastes. The second test
 * calls the layout copy directly and compares properties.
 */
import { createCanvas } from '@napi-rs/canvas'
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { installTestPhone } from '../../../../test/phone'
import { resetEngine } from '../../common/base/reset-engine'
import { ClipboardDataType } from '../../common/clipboard/clipboard-kinds'
import { createPicture } from '../../common/drawing/control/commands/drawing-builders'
import { CFillSpec, CPictureFillSpec } from '../../common/drawing/format/fills'
import { CTransform2D } from '../../common/drawing/format/transform'
import { shapeFields } from '../../common/drawing/objects/drawing-props'
import { keepPictureData } from '../../common/images/user-pictures'
import './registrations'
import { copy, editorWithSlides } from './slides.test-model'
import { CHeaderFooter, CSlideBackground, CSlidePageProps, pageFields } from '../model/page-props'
import { copyLayout } from '../model/slide-copy'
import { SlideLayout } from '../model/slide-layout'
import { addDrawing } from '../model/slide-page'
import { CZylSlideTransition } from '../model/slide-transition'

const { Internal } = ClipboardDataType

beforeEach(() => {
  resetEngine()
  installTestFonts()
  installTestPhone()
})

test('pasted slides bring a master with a logo and a background picture only once, also to slides of another size', async () => {
  const editor = await editorWithSlides(['One'])
  const { presentation } = editor
  const [master] = presentation.slideMasters
  presentation.runAction(0, () => {
    const fill = new CPictureFillSpec({ rasterImageId: keepPictureData(createCanvas(9, 9).toDataURL()) })
    pageFields.background.set(master!, new CSlideBackground({ bgPr: new CFillSpec({ fill }) }).share())
    const logo = createPicture('logo.png', 40, 20)
    addDrawing(master!, logo)
    shapeFields.xfrm.set(logo, new CTransform2D({ offX: 200, offY: 9, extX: 40, extY: 20 }).share())
  })
  presentation.focus = 'thumbnails'
  // Copied once, after the master has its background and logo, so that each paste below starts
  // from identical data.
  const copied = copy(editor)
  const other = await editorWithSlides(['Other'])
  const wide = await editorWithSlides(['Wide'])
  wide.zyl_setSlideSize(400, wide.presentation.size.height)
  // The number is how many masters the target has after the first paste. The source editor already
  // has this master and stays at 1, while the others add it to their own, 1 + 1 = 2.
  for (const [target, count] of [
    [editor, 1],
    [other, 2],
    [wide, 2],
  ] as const) {
    const { slideMasters, slides } = target.presentation
    // Reads the list again at each call. The outer length is the number of masters, so comparing
    // two results shows both added masters and added layouts.
    const layoutCounts = () => slideMasters.map(({ layouts }) => layouts.length)
    await target.pasteData(Internal, copied.internal!)
    const first = layoutCounts()
    expect([first.length, slides[1]!.master!.drawings.at(-1)!.kind]).toEqual([count, 'picture'])
    // Two more pastes must find the master that the first one brought, so neither number may grow.
    for (let times = 0; times < 2; times++) await target.pasteData(Internal, copied.internal!)
    expect(layoutCounts()).toEqual(first)
  }
})

test('a copied layout keeps its name, but not its footer flags, transition and user-drawn flag', () => {
  // The copy must keep what is in `common` and drop what is in `own`.
  const common = { name: 'Title', showMasterSp: false, preserve: true }
  const own = { hf: new CHeaderFooter({ dt: false }), transition: new CZylSlideTransition(), userDrawn: false }
  const copied = copyLayout(new SlideLayout(new CSlidePageProps({ ...common, ...own })))
  expect(copied.props).toEqual(new CSlidePageProps(common).share())
})
