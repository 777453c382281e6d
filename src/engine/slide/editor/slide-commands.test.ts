/*
 * Runs the commands for slides, layouts, masters, themes, backgrounds and slide sizes, and checks
 * what they do to the order of slides, the colours of text and the places of drawings. Many slides
 * have a single letter as title, so that an order of slides can be compared as a string such as
 * 'ACBDE'. A typical test measures, runs a command, measures again and compares the values after
 * undo with the first ones. Functions that measure often lay out the slide or drawing first,
 * because sizes can be outdated until then.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { resetEngine } from '../../common/base/reset-engine'
import { BulletColorType, BulletType, ThemeColorSlot } from '../../common/base/constants/drawing-codes'
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { ClipboardDataType } from '../../common/clipboard/clipboard-kinds'
import { createPicture } from '../../common/drawing/control/commands/drawing-builders'
import { CBullet, CBulletColor } from '../../common/drawing/format/bullets'
import { rgbColor, schemeColor } from '../../common/drawing/format/colors'
import { CFillSpec, CGradientFillSpec, CGradientStop, solidFill } from '../../common/drawing/format/fills'
import { CConnectionProps } from '../../common/drawing/format/non-visual-properties'
import { CTransform2D } from '../../common/drawing/format/transform'
import { nonVisualFields, shapeFields, transformFields } from '../../common/drawing/objects/drawing-props'
import type { CSmartArtDrawing } from '../../common/SmartArts/smartart-drawing'
import {
  clearSelection,
  getSelectedDrawings,
  selectDrawing,
  selectMember,
} from '../../common/drawing/control/selection/selection'
import { startTextEditOfSelection } from '../../common/drawing/control/text/text-editing'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { Shape } from '../../common/drawing/objects/shape/shape'
import { createShape } from '../../common/drawing/objects/shape/shape-factory'
import { CShapeGroup } from '../../common/drawing/objects/shape/shape-group'
import { getBodyProps } from '../../common/drawing/shape-text/body-props'
import { getTextFrame } from '../../common/drawing/shape-text/text-frame'
import type { FillBox } from '../../common/graphics/renderer-base'
import { recordDrawing } from '../../common/graphics/renderer.test-model'
import { fillColor, isLight, letterColor } from '../../word/text/drawing/text-colors'
import { compiledProps, compiledRunProps, surroundingsOf } from '../../word/text/paragraph/compiled-props'
import { runsOf } from '../../word/text/paragraph/paragraph-content'
import { getBulletInfo } from '../../word/text/props/bullet-info'
import { CParagraphProps } from '../../word/text/props/paragraph-props'
import { CRunProps } from '../../word/text/props/run-props'
import { paragraphFields } from '../../word/text/paragraph/paragraph-changes'
import { CTextListStyle } from '../../word/text/styles/text-list-style'
import { setBackground } from '../model/commands/design'
import { dropSlides } from '../model/commands/slide-list'
import { selectPages, setCurrentSlide } from '../model/current-page'
import { areApart, boxOf } from '../model/drawing-boxes'
import { builtInThemes, createThemedMaster } from '../model/built-in-themes'
import { commentList, CSlideComment } from '../model/comments/slide-comment'
import { CSlideBackground, pageFields } from '../model/page-props'
import { followLayout } from '../model/layout-choice'
import { presentationLists } from '../model/presentation'
import { presentationFields } from '../model/presentation-props'
import { SlideAction } from '../model/slide-dfh'
import { drawSlidePage } from '../model/slide-painting'
import { addDrawing } from '../model/slide-page'
import { titleOf } from '../model/slide-titles'
import './chart-commands'
import type { PresentationEditor } from './presentation-editor'
import './registrations'
import { copy, describeSlides, editorWithSlides, layoutOf, textsOf, write } from './slides.test-model'

beforeEach(() => {
  resetEngine()
  installTestFonts()
})

/**
 * Titles should be single letters here, or the string no longer shows where one slide ends.
 */
const letters = (editor: PresentationEditor): string => editor.presentation.slides.map(titleOf).join('')
const editorWith = (titles: string): Promise<PresentationEditor> =>
  editorWithSlides(...titles.split('').map(title => [title]))

/**
 * Selects the slides whose titles occur in the given string. A slide with an empty title would be
 * selected as well, because each string includes the empty one.
 */
function select(editor: PresentationEditor, titles: string): void {
  const { presentation } = editor
  selectPages(
    presentation,
    presentation.slides.filter(slide => titles.includes(titleOf(slide))),
  )
}

test('a new slide has the layout that fits after the current one, or a chosen layout', async () => {
  // Splitting an empty string gives no titles, so the presentation starts without slides.
  const editor = await editorWith('')
  // The first slide gets the title layout and the second the one for content. The third has layout
  // 3 by choice, and the fourth takes it over from the third.
  for (const layout of [undefined, undefined, 3, undefined]) editor.AddSlide(layout)
  expect(describeSlides(editor.presentation)).toEqual([
    'Title Slide:  | ',
    'Title and Content:  | ',
    'Two Content:  |  | ',
    'Two Content:  |  | ',
  ])
  expect(editor.presentation.currentIndex).toBe(3)
  editor.zyl_goToSlide(0)
  // New slides go behind the current one, here from index 0 to index 1.
  editor.AddSlide(6)
  expect(editor.presentation.slides[1]!.layout!.props.name).toBe('Blank')
})

test.each([
  [1, 'ABCDE', false],
  [3, 'ABCDE', false],
  [4, 'ADBCE', true],
])('dropping slides B and C into gap %i is only a change if they move', async (gap, order, isChanged) => {
  const { presentation, history } = await editorWith('ABCDE')
  // Gaps are counted before the slides are taken out. B and C are at 1 and 2, so gaps 1 and 3
  // touch them and leave the order, without an undo step. Gap 4 is between D and E.
  dropSlides(presentation, presentation.slides.slice(1, 3), gap)
  expect([presentation.slides.map(titleOf).join(''), history.canUndo()]).toEqual([order, isChanged])
})

test.each([
  ['up', 'C', 'ACBDE', 'C'],
  ['up', 'AB', 'ABCDE', 'AB'],
  ['up', 'ABD', 'ABDCE', 'D'],
  ['down', 'CDE', 'ABCDE', 'CDE'],
  ['down', 'ABE', 'CABDE', 'AB'],
  ['down', 'ACE', 'BADCE', 'AC'],
] as const)('moving %s the slides %s results in %s', async (direction, selected, expected, moved) => {
  const editor = await editorWith('ABCDE')
  select(editor, selected)
  // Each run of selected slides moves by one place, and a run already at the edge stays. Moving
  // ABD up leaves A and B at the top and puts D before C. Moving ACE down leaves E and exchanges A
  // with B and C with D.
  editor.zyl_moveSlides(direction)
  expect(letters(editor)).toBe(expected)
  // Afterwards only the slides that moved are selected, or the whole selection if none could move.
  expect(editor.presentation.selectedPages.map(titleOf).join('')).toBe(moved)
  editor.zyl_undo()
  expect(letters(editor)).toBe('ABCDE')
})

test('duplicates follow the selected slides, and even the last slide can be removed', async () => {
  const editor = await editorWith('ABC')
  select(editor, 'AB')
  editor.zyl_duplicateSlides()
  // The copies stand together behind the last selected slide. The first copy, at index 2, is the
  // current slide.
  expect([letters(editor), editor.presentation.currentIndex]).toEqual(['ABABC', 2])
  // This removes the copies, which are selected after duplicating, and not the originals.
  editor.zyl_removeSlides()
  expect(letters(editor)).toBe('ABC')
  select(editor, 'ABC')
  editor.zyl_removeSlides()
  // Without slides the current index is -1, and a new slide must still be possible from there.
  expect([editor.presentation.slides.length, editor.presentation.currentIndex]).toEqual([0, -1])
  editor.AddSlide()
  expect(editor.presentation.currentIndex).toBe(0)
})

test('screen readers say the texts of a slide, unless something on it is selected', async () => {
  const editor = await editorWithSlides(['Costs', 'Train\nHotel'], ['Thanks'])
  const { presentation } = editor
  // The number and the title come first, and a space takes the place of the line break in the
  // text.
  expect(editor.zyl_getSpokenSlide()).toBe('1. Costs. Train Hotel')
  setCurrentSlide(presentation, 1)
  expect(editor.zyl_getSpokenSlide()).toBe('2. Thanks')
  selectDrawing(editor.drawings!, presentation.currentSlide!.drawings[0]!, 0)
  expect(editor.zyl_getSpokenSlide()).toBe('')
})

test('an unused layout is removed with its last slide, unless it is preserved', async () => {
  const editor = await editorWith('AB')
  const { presentation } = editor
  const layout = layoutOf(presentation, 'obj')
  const { length } = presentation.slideMasters[0]!.layouts
  // The layout is preserved at first, so without this change it would stay after its last slide.
  presentation.runAction(SlideAction.Masters, () => pageFields.preserve.set(layout, false))
  select(editor, 'A')
  // Slide B still uses the layout, so it stays. B is then the selected slide, and the next removal
  // takes away the last use.
  editor.zyl_removeSlides()
  expect(presentation.slideMasters[0]!.layouts).toHaveLength(length)
  editor.zyl_removeSlides()
  expect(presentation.slideMasters[0]!.layouts).toHaveLength(length - 1)
})

test('in the master view, layouts can be added and removed, except the last one', async () => {
  const editor = await editorWith('')
  const { presentation } = editor
  const [master] = presentation.slideMasters
  editor.zyl_setMasterView(true)
  // In the master view the pages are the master and its layouts. The new layout comes behind the
  // current page, from 2 to 3.
  setCurrentSlide(presentation, 2)
  selectPages(presentation, [presentation.currentPage!])
  editor.zyl_addLayout()
  expect([presentation.currentIndex, presentation.currentPage!.props.name]).toEqual([3, 'Custom Layout'])
  selectPages(presentation, master!.layouts)
  // All layouts are selected, but one of them stays, because a master needs at least one layout.
  editor.zyl_removeSlides()
  expect(master!.layouts).toHaveLength(1)
  selectPages(presentation, [master!])
  // The only master cannot be removed either.
  editor.zyl_removeSlides()
  expect(presentation.slideMasters).toEqual([master])
})

test('unused masters that are no longer preserved are removed if the user agrees', async () => {
  const editor = await editorWith('A')
  const { presentation } = editor
  // Agrees at once, in place of a user who answers a question on the screen.
  const asked = vi.fn((answer: (mayRemove: boolean) => void) => answer(true))
  editor.zyl_registerCallback('zyl_onRemoveUnpreserveMasters', asked)
  // The setting applies to the masters selected in the master view. The view is left again each
  // time, so that themes are then set for slides.
  const preserve = (isOn: boolean): void => {
    editor.zyl_setMasterView(true)
    selectPages(presentation, presentation.slideMasters)
    editor.zyl_setMastersPreserve(isOn)
    editor.zyl_setMasterView(false)
  }
  // The only master is in use by the slide, so there is nothing to ask.
  preserve(false)
  expect(asked).not.toBeCalled()
  preserve(true)
  // The preserved first master stays beside the new one, although its slide has moved on. Once it
  // is no longer preserved, it is unused and the question comes.
  editor.zyl_setTheme(1)
  expect(presentation.slideMasters).toHaveLength(2)
  preserve(false)
  expect(asked).toBeCalledTimes(1)
  expect(presentation.slideMasters.map(({ theme }) => theme?.props.name)).toEqual([builtInThemes[1]!.name])
})

test('a new theme changes the fonts and colours of slides and keeps their text', async () => {
  const editor = await editorWithSlides(['One', 'text'])
  const [slide] = editor.presentation.slides
  const background = () => editor.zyl_getSlideBackground()
  // Looks at the red part of the letter colour only: 0 for black text and 255 for white.
  const textColor = () => {
    const [paragraph] = slide!.drawings[0]!.getParagraphs!()
    return letterColor(compiledRunProps([...runsOf(paragraph!)][0]!), surroundingsOf(paragraph!).colorContext)?.R
  }
  const before = background()
  expect(textColor()).toBe(0)
  editor.zyl_setTheme(4)
  // Dark slides have light text.
  expect(textColor()).toBe(255)
  expect(textsOf(slide!)).toEqual(['One', 'text'])
  expect(slide!.theme!.props.name).toBe(builtInThemes[4]!.name)
  expect(background()).not.toEqual(before)
  editor.zyl_setColorScheme(0)
  expect(slide!.theme!.props.clrScheme.name).toBe(builtInThemes[0]!.name)
  // The colour scheme and the theme are separate steps, so it takes two undos to get the first
  // background back.
  editor.zyl_undo()
  editor.zyl_undo()
  expect(background()).toEqual(before)
})

test('text is legible in a dark theme, also on slides with a light background of their own', async () => {
  const editor = await editorWith('abcd')
  const { presentation } = editor
  const { bg1, bg2 } = ThemeColorSlot
  // Slide a gets a fixed white, b the background colour of the theme, c a gradient between two
  // theme colours, and d no background of its own.
  const [white, ofTheme] = [solidFill(rgbColor(255, 255, 255)), solidFill(schemeColor(bg1))]
  const gsLst = [bg1, bg2].map((slot, index) => new CGradientStop({ color: schemeColor(slot), pos: 100_000 * index }))
  const gradient = new CFillSpec({ fill: new CGradientFillSpec({ gsLst }) })
  presentation.runAction(SlideAction.Background, () =>
    [white, ofTheme, gradient].forEach((bgPr, index) =>
      pageFields.background.set(presentation.slides[index]!, new CSlideBackground({ bgPr }).share()),
    ),
  )
  const isTextDark = () =>
    presentation.slides.map(({ drawings, colorContext }) => {
      const { TextPr } = compiledProps(drawings[0]!.getParagraphs!()[0]!)
      return letterColor(TextPr, colorContext)!.R < 128
    })
  editor.zyl_setTheme(4)
  // The fixed white is the only background that stays light in the dark theme, so slide a alone
  // keeps dark text.
  expect(isTextDark()).toEqual([true, false, false, false])
  editor.zyl_goToSlide(0)
  // Without an argument the slide loses its own background and shows that of the theme.
  editor.zyl_setSlideBackground()
  expect(isTextDark()).toEqual([false, false, false, false])
  // One undo for the background and one for the theme.
  editor.zyl_undo()
  editor.zyl_undo()
  expect(isTextDark()).toEqual([true, true, true, true])
})

test('a slide keeps the colours of its text only as long as they are legible on its background', async () => {
  const editor = await editorWith('a')
  const [slide] = editor.presentation.slides
  const isTextLight = () => {
    const { TextPr } = compiledProps(slide!.drawings[0]!.getParagraphs!()[0]!)
    return isLight(letterColor(TextPr, slide!.colorContext)!)
  }
  const [light, dark] = [0, 4]
  editor.zyl_setTheme(dark)
  setBackground(editor.presentation, solidFill(rgbColor(255, 255, 255)).share())
  // The white background is a fixed colour and stays under both themes, so the text has to be dark
  // each time.
  for (const theme of [light, dark]) {
    editor.zyl_setTheme(theme)
    expect(isTextLight()).toBe(false)
  }
  setBackground(editor.presentation, solidFill(rgbColor(0, 0, 0)).share())
  expect(isTextLight()).toBe(true)
  // Takes back the black background only. The slide is white again and its text dark.
  editor.zyl_undo()
  expect(isTextLight()).toBe(false)
})

test('a light or dark colour of the theme as background exchanges the colours of the text', async () => {
  const editor = await editorWith('a')
  const [slide] = editor.presentation.slides
  const areLight = () => {
    const { TextPr } = compiledProps(slide!.drawings[0]!.getParagraphs!()[0]!)
    const background = fillColor(slide!.backgroundFill, slide!.colorContext)
    return [background, letterColor(TextPr, slide!.colorContext)!].map(isLight)
  }
  // Uses the colour that text has at the moment as the background, so each call turns light and
  // dark around.
  const chooseColorOfText = () => setBackground(editor.presentation, solidFill(schemeColor(ThemeColorSlot.tx1)).share())
  chooseColorOfText()
  expect(areLight()).toEqual([false, true])
  // After the first call the text colour is the light one. Choosing it again therefore gives a
  // light background with dark text.
  chooseColorOfText()
  expect(areLight()).toEqual([true, false])
  editor.zyl_undo()
  expect(areLight()).toEqual([false, true])
  // Removing the background also ends the exchange of the colours.
  editor.zyl_setSlideBackground()
  expect(areLight()).toEqual([true, false])
})

test('white letters stay white on a dark background, but change with the fill of their shape', async () => {
  const editor = await editorWith('ab')
  const { presentation } = editor
  const white = new CRunProps({ Unifill: solidFill(schemeColor(ThemeColorSlot.bg1)) }).share()
  // The letters have the background colour of the theme, which is white here, and not a fixed
  // white.
  const shapes = presentation.slides.map(slide => {
    const box = createShape('rect', { x: 0, y: 0, width: 30, height: 20 }, { theme: slide.theme }) as Shape
    write(box, 'c')
    addDrawing(slide, box)
    // The slide has a title and an empty text placeholder, and the filled box comes third. The
    // order of the letters in the results is the same.
    const [title, empty] = slide.drawings
    const all = [title!, empty!, box]
    for (const shape of all) paragraphFields.DefaultRunPr.set(shape.getParagraphs!()[0]!, white)
    return all
  })
  /** Returns the colour of the title, the text and the filled shape on each slide, with W for white. */
  const colors = () =>
    presentation.slides.map(({ colorContext }, index) => {
      const runs = shapes[index]!.map(shape => [...runsOf(shape.getParagraphs!()[0]!)][0]!)
      return runs.map(run => (letterColor(compiledRunProps(run), colorContext)!.R === 255 ? 'W' : 'B')).join('')
    })
  expect(colors()).toEqual(['WWW', 'WWW'])
  setBackground(presentation, solidFill(rgbColor(0, 0, 0)).share())
  // The placeholder was empty when the background changed, so this shows that text typed
  // afterwards is white too.
  write(shapes[0]![1], 'typed later')
  // The title and the text stay white. The letters in the box follow its own fill instead of the
  // slide's background and turn dark. The second slide has not changed yet.
  expect(colors()).toEqual(['WWB', 'WWW'])
  editor.zyl_applyBackgroundToAll()
  write(shapes[1]![1], 'typed later')
  expect(colors()).toEqual(['WWB', 'WWB'])
})

test('colours and a background for all slides look the same on slides with another master', async () => {
  const editor = await editorWith('ab')
  const { presentation } = editor
  const [first, second] = presentation.slides
  // The second slide moves to a master with another theme, where the same scheme colour looks
  // different.
  presentation.runAction(SlideAction.Theme, () => {
    const master = createThemedMaster(builtInThemes[1]!, presentation.size)
    presentationLists.slideMasters.insert(presentation, 1, [master])
    followLayout(second!, master.layouts[0]!)
  })
  const colors = () => [first, second].map(slide => fillColor(slide!.backgroundFill, slide!.colorContext))
  const apply = (): void => {
    // A scheme colour by itself would be shown in the colours of each slide's own theme. Equal
    // colours below mean that the second slide also got the colours of the first.
    const background = solidFill(schemeColor(ThemeColorSlot.accent1)).share()
    pageFields.background.set(first!, new CSlideBackground({ bgPr: background }).share())
    editor.zyl_goToSlide(0)
    editor.zyl_applyBackgroundToAll()
  }
  apply()
  expect(colors()[1]).toEqual(colors()[0])
  const before = colors()
  editor.zyl_setColorScheme(3)
  apply()
  // Makes sure that the new scheme changed the colour, since otherwise the second comparison would
  // only repeat the first.
  expect(colors()[0]).not.toEqual(before[0])
  expect(colors()[1]).toEqual(colors()[0])
})

test('the background of a slide with light text can be applied to all slides, which then have light text too', async () => {
  const editor = await editorWith('ab')
  const { presentation } = editor
  const [dark] = presentation.slides
  const { bg1, dk1, lt1 } = ThemeColorSlot
  // The map of colours may be shared, so a copy is changed: the background role now leads to the
  // dark colour and the text role to the light one.
  const clrMap = Object.assign(dark!.colorMap.copy(), { bg1: dk1, tx1: lt1 })
  pageFields.clrMap.set(dark!, clrMap.share())
  pageFields.background.set(dark!, new CSlideBackground({ bgPr: solidFill(schemeColor(bg1)) }).share())
  editor.zyl_applyBackgroundToAll()
  // The slide added afterwards must have the dark background and light text too, which makes three
  // slides.
  editor.AddSlide()
  const shades = presentation.slides.map(({ backgroundFill, colorContext, drawings }) => {
    const text = letterColor(compiledProps(drawings[0]!.getParagraphs!()[0]!).TextPr, colorContext)
    return [fillColor(backgroundFill!, colorContext).R, text?.R]
  })
  expect(shades).toEqual(Array(3).fill([0, 255]))
})

test('a new slide size scales the places of drawings and comments, but does not distort pictures', async () => {
  const editor = await editorWithSlides(['One', 'text'])
  const { presentation } = editor
  const [slide] = presentation.slides
  const picture = createPicture('a.png', 40, 20)
  const { width, height } = presentation.size
  const comment = new CSlideComment(undefined, width - 10, 5)
  presentation.runAction(SlideAction.Drawings, () => {
    addDrawing(slide!, picture)
    commentList.insert(slide!, 0, [comment])
  })
  // Gives the middle and the size of each drawing. A picture that keeps its size is compared more
  // easily by its middle than by its corner.
  const boxes = () => {
    slide!.layOut()
    return slide!.drawings.map(({ x, y, extX, extY }) => [x + extX / 2, y + extY / 2, extX, extY].map(Math.round))
  }
  const before = boxes()
  editor.zyl_setSlideSize(width * 2, height)
  const [title, , pictureBox] = boxes()
  // The width doubles and the height stays, so the title's middle and width double across and
  // nothing changes downwards.
  expect(title).toEqual([before[0]![0]! * 2, before[0]![1], before[0]![2]! * 2, before[0]![3]])
  // The picture would be distorted if only its width doubled, so it keeps 40 by 20.
  expect(pictureBox!.slice(2)).toEqual([40, 20])
  expect([comment.x, comment.y]).toEqual([width * 2 - 20, 5])
  // A size of 5 by 5 is refused and leaves no undo step, so the one undo below takes back the
  // doubled width.
  editor.zyl_setSlideSize(5, 5)
  expect(editor.zyl_getSlideSize()).toEqual({ width: width * 2, height })
  editor.zyl_undo()
  expect(boxes()).toEqual(before)
  expect(comment.x).toBe(width - 10)
})

test('bullets have the colour of the text, even if the default text style of a file makes them black', async () => {
  const editor = await editorWithSlides(['One', 'text'])
  const { presentation } = editor
  const black = new CBulletColor({ type: BulletColorType.explicit, color: rgbColor(0, 0, 0) })
  const general = new CTextListStyle()
  general.setLevel(0, new CParagraphProps({ Bullet: new CBullet({ bulletColor: black }) }))
  presentation.runAction(0, () => presentationFields.defaultTextStyle.set(presentation, general.share()))
  editor.zyl_setTheme(4)
  const [paragraph] = presentation.slides[0]!.drawings[1]!.getParagraphs!()
  const { color, type } = getBulletInfo(compiledProps(paragraph!).ParaPr, surroundingsOf(paragraph!).colorContext)
  // An undefined colour means that the bullet has the colour of the text, so the black from the
  // default style is not used in the dark theme.
  expect([type, color]).toEqual([BulletType.character, undefined])
})

test('what fills a page from edge to edge still does so on slides of another size', async () => {
  const editor = await editorWithSlides(['One'])
  const { presentation } = editor
  const { width, height } = presentation.size
  const [slide] = presentation.slides
  const band = () => {
    // Makes a group as wide as the page. Its child frame equals its outer frame, so its contents
    // start without scaling.
    const group = new CShapeGroup()
    const frame = { offX: 0, offY: 0, extX: width, extY: 20 }
    shapeFields.xfrm.set(group, new CTransform2D({ ...frame, chOffX: 0, chOffY: 0, chExtX: width, chExtY: 20 }))
    return group
  }
  const pages = [slide!.layout!, slide!]
  // Keeps the added pictures and groups out of the undo steps.
  const added = runWithoutHistory(() =>
    pages.map(page => {
      const drawings = [createPicture('a.png', width, height), band()]
      for (const drawing of drawings) addDrawing(page, drawing)
      return drawings
    }),
  )
  editor.zyl_setSlideSize(width / 2, height)
  const framesOf = () => added.map(drawings => drawings.map(({ props }) => props.spPr.xfrm))
  const frames = framesOf()
  // The slide is half as wide, but its picture keeps its proportions and full height. It stays as
  // wide as before and is centred, so (width / 2 - width) / 2 = -width / 4 sticks out on each
  // side. The picture of the layout is squeezed to the page instead.
  const covering = { offX: -width / 4, extX: width, extY: height }
  // The first row is the layout, where the band keeps its height of 20. On the slide the band
  // shrinks evenly, from 20 to 10.
  expect(frames).toMatchObject([
    [
      { offX: 0, extX: width / 2, extY: height },
      { offX: 0, extX: width / 2, extY: 20 },
    ],
    [covering, { offX: 0, extX: width / 2, extY: 10 }],
  ])
  editor.zyl_setSlideSize(width / 2, height / 2)
  // Back at the first size, both pictures cover the page exactly, also after the size in between.
  editor.zyl_setSlideSize(width, height)
  expect(framesOf().map(([picture]) => picture)).toMatchObject(
    [0, 1].map(() => ({ offX: 0, extX: width, extY: height })),
  )
})

test('a picture gets its size back with the size of the slides, unless it was moved meanwhile', async () => {
  const editor = await editorWithSlides(['One'])
  const { presentation } = editor
  const { width, height } = presentation.size
  const picture = createPicture('a.png', 40, 20)
  presentation.runAction(SlideAction.Drawings, () => addDrawing(presentation.slides[0]!, picture))
  const frame = () => {
    const { offX = 0, offY = 0, extX = 0, extY = 0 } = picture.props.spPr.xfrm
    return [offX, offY, extX, extY].map(length => Math.round(length * 100) / 100)
  }
  const before = frame()
  editor.zyl_setSlideSize(width / 2, height)
  // Half the width allows half the size, and the height follows to keep the proportions: 40 by 20
  // becomes 20 by 10.
  expect(frame().slice(2)).toEqual([20, 10])
  editor.zyl_setSlideSize(width, height / 2)
  editor.zyl_setSlideSize(width, height)
  // Going through a size with other proportions must not add up errors or leave the picture small.
  expect(frame()).toEqual(before)
  editor.zyl_setSlideSize(width / 2, height)
  presentation.runAction(SlideAction.Drawings, () => transformFields.offX.set(picture, 5))
  editor.zyl_setSlideSize(width, height)
  // After the move the small size is kept and only the middle is scaled. It was at 5 + 10 = 15,
  // goes to 30, and the left edge is 30 - 10 = 20. The top is 5 lower than at first, because a
  // height of 10 instead of 20 has the same middle.
  expect(frame()).toEqual([20, before[1]! + 5, 20, 10])
})

test('a diagram on smaller slides still fills its frame, with smaller text', async () => {
  const editor = await editorWithSlides(['One', ''])
  const { presentation } = editor
  const { width, height } = presentation.size
  await editor.zyl_addSmartArt(3)
  const measure = () => {
    const diagram = presentation.slides[0]!.drawings.at(-1) as CShapeGroup
    diagram.recalculate()
    const shapes = diagram.allDrawings.filter(({ kind }) => kind === 'shape')
    // Tells how far the shapes reach to the right, as a share of the width of the diagram. The
    // share would fall if the contents were smaller than the frame.
    const share = (Math.max(...shapes.map(({ bounds }) => bounds.right)) - diagram.bounds.left) / diagram.extX
    return { share, letters: shapes[0]!.getParagraphs!()![0]!.markPr.FontSize! }
  }
  const before = measure()
  editor.zyl_setSlideSize(width / 2, height)
  const after = measure()
  expect(after.share).toBeCloseTo(before.share, 1)
  expect(after.letters).toBeLessThan(before.letters)
  editor.zyl_undo()
  expect(measure()).toEqual(before)
})

test('text in a table has the theme fonts, whether the theme or the table came first', async () => {
  const addWord = (editor: PresentationEditor): void => {
    editor.zyl_addTable(1, 1)
    editor.zyl_enterText('x')
  }
  const setTheme = (editor: PresentationEditor): void => editor.zyl_setTheme(4)
  const drawn: unknown[] = []
  // Runs the same two steps in both orders, each in a new editor, and compares all that is drawn
  // for the slide.
  for (const [first, second] of [
    [addWord, setTheme],
    [setTheme, addWord],
  ] as const) {
    const editor = await editorWithSlides(['One', ''])
    first(editor)
    second(editor)
    drawn.push(recordDrawing(renderer => drawSlidePage(renderer, editor.presentation.slides[0]!)).steps)
  }
  expect(drawn[0]).toEqual(drawn[1])
})

test('text in a diagram still fits when the theme has a wider font', async () => {
  installTestFonts('gg')
  const editor = await editorWithSlides(['One', ''])
  await editor.zyl_addSmartArt(3)
  const diagram = getSelectedDrawings(editor.drawings!)[0] as CSmartArtDrawing
  const [shape, other] = diagram.allDrawings.filter(member => member instanceof Shape)
  // Selects a single box inside the diagram before typing, so the text goes into that box.
  const type = (box: Shape, text: string): void => {
    clearSelection(editor.drawings!)
    selectMember(editor.drawings!, diagram, box, 0)
    startTextEditOfSelection(editor.drawings!)
    editor.zyl_enterText(text)
  }
  type(shape!, 'Condensation')
  // Reads the size that the letters have after all styles and fitting, from the first run.
  const size = () => compiledRunProps([...runsOf(shape!.getParagraphs()[0]!)][0]!).FontSize
  const before = size()!
  editor.zyl_setTheme(2)
  expect(size()).toBeLessThan(before)
  editor.zyl_undo()
  expect(size()).toBe(before)
  // Typing in another box fits the diagram again, and the first box must still have its size from
  // before the theme.
  type(other!, 'b')
  expect(size()).toBe(before)
})

test('a long text still fits after the theme, the layout or the size of the slides has changed', async () => {
  installTestFonts('gg')
  const editor = await editorWithSlides(['One', ''])
  const { presentation } = editor
  const text = presentation.slides[0]!.drawings[1] as Shape
  selectDrawing(editor.drawings!, text, 0)
  // The text is too long for the placeholder at full size, so it has a font scale from the start.
  editor.zyl_enterText('Condensation and evaporation of water '.repeat(15))
  const scale = () => getBodyProps(text).textFit!.fontScale
  const before = scale()
  // The changes are not undone in between, so each one has to fit the text on top of those before.
  for (const change of [
    () => editor.zyl_setTheme(2),
    () => editor.zyl_setSlideLayout(3),
    () => editor.zyl_setSlideSize(254, 142.9),
  ]) {
    change()
    presentation.slides[0]!.layOut()
    expect(text.shownText!.measured.fits).toBe(true)
  }
  expect(scale()).toBeLessThan(before!)
  // One undo for each of the three changes brings back the first font scale.
  for (let step = 0; step < 3; step++) editor.zyl_undo()
  expect(scale()).toBe(before)
})

test.each<[name: string, add: (editor: PresentationEditor) => unknown]>([
  ['text boxes', editor => editor.AddShapeOnCurrentPage('textRect')],
  ['rectangles', editor => editor.AddShapeOnCurrentPage('rect')],
  ['tables', editor => editor.zyl_addTable(2, 2)],
  ['charts', editor => editor.zyl_addChartDrawingObject!(editor.zyl_getChartSettings!()!)],
  ['diagrams', editor => editor.zyl_addSmartArt(3)],
])('new %s do not hide each other', async (_name, add) => {
  const editor = await editorWithSlides([''])
  for (const text of ['one', 'two', 'three']) {
    await add(editor)
    editor.zyl_enterText(text)
  }
  // The last three drawings are the new ones. Different upper edges are enough here, so the
  // drawings may still overlap.
  const places = editor.presentation.slides[0]!.drawings.slice(-3).map(({ y }) => Math.round(y))
  expect(new Set(places).size).toBe(3)
})

test('the texts of new text boxes do not cover each other while there is room', async () => {
  const editor = await editorWithSlides([''])
  const addBoxes = (...texts: readonly string[]): readonly FillBox[] => {
    for (const text of texts) {
      editor.AddShapeOnCurrentPage('textRect')
      editor.zyl_enterText(text)
    }
    // Leaves out the two placeholders that the slide has from the beginning.
    return editor.presentation.slides[0]!.drawings.slice(2).map(boxOf)
  }
  expect(areApart(addBoxes('Condensation and evaporation '.repeat(9), 'two', 'three'))).toBe(true)
  const all = addBoxes(...Array.from({ length: 12 }, String))
  // The 3 boxes from before and the 12 new ones need 15 different corners. They may overlap once
  // the room is used up, but no two lie exactly on each other.
  expect(new Set(all.map(({ x, y }) => `${x} ${y}`)).size).toBe(15)
})

test('a text box has the same height whether the theme or its text came first', async () => {
  installTestFonts('gg')
  const editor = await editorWithSlides(['One', ''])
  const addBox = (): GraphicObjectBase => {
    editor.AddShapeOnCurrentPage('textRect')
    editor.zyl_enterText('Condensation and evaporation '.repeat(9))
    return editor.presentation.slides[0]!.drawings.at(-1)!
  }
  const box = addBox()
  const before = box.extY
  editor.zyl_setTheme(2)
  // Compares the box that was there before the theme with a new one of the same text. The second
  // value makes sure that the theme changed the height at all.
  expect([box.extY, box.extY === before]).toEqual([addBox().extY, false])
  // The steps are the text typed into the second box, that box itself and the theme.
  editor.zyl_undo()
  editor.zyl_undo()
  editor.zyl_undo()
  expect(box.extY).toBe(before)
})

test('a line stays at a text box that gets another height from a new theme', async () => {
  installTestFonts('gg')
  const editor = await editorWithSlides(['One', 'text'])
  const { presentation } = editor
  const slide = presentation.currentSlide!
  editor.AddShapeOnCurrentPage('textRect')
  editor.zyl_enterText('Condensation and evaporation '.repeat(9))
  const box = slide.drawings.at(-1)!
  // Ends typing in the box before the line is added.
  editor.drawings!.activeText = undefined
  editor.AddShapeOnCurrentPage('line')
  const line = slide.drawings.at(-1)!
  // The third connection site of a rectangle is in the middle of its lower edge.
  presentation.runAction(0, () =>
    nonVisualFields.cNvCxnSpPr.set(line, new CConnectionProps({ stCxnId: box.id, stCxnIdx: 2 })),
  )
  const before = box.extY
  editor.zyl_setTheme(2)
  slide.layOut()
  // Without another height the next check would hold even for a line that does not follow the box.
  expect(box.extY).not.toBeCloseTo(before)
  // The start of the line, at 0, 0 in its own coordinates, must be on the lower edge of the box.
  expect(line.transform.mapY(0, 0)).toBeCloseTo(box.y + box.extY)
})

test('texts that fit into their boxes still fit on slides of another size, and so do those in groups', async () => {
  const editor = await editorWithSlides(['One'])
  const { presentation, drawings } = editor
  const { width, height } = presentation.size
  const [slide] = presentation.slides
  const boxes = Array.from({ length: 4 }, (_, index) => {
    editor.AddShapeOnCurrentPage('rect')
    const box = slide!.drawings.at(-1) as Shape
    write(box, 'Condensation and evaporation of water '.repeat(3))
    box.recalculate()
    // The last text is too long from the beginning.
    const spareHeight = getTextFrame(box).height - box.shownText!.measured.height
    // Takes the spare height away, so that the text just fits. The last box becomes 5 lower than
    // that.
    presentation.runAction(0, () => transformFields.extY.set(box, box.extY - spareHeight - (index === 3 ? 5 : 0)))
    return box
  })
  clearSelection(drawings!)
  // The second and third box go into a group, and the first and last stay on their own.
  for (const box of boxes.slice(1, 3)) selectDrawing(drawings!, box, 0)
  editor.zyl_groupDrawings()
  const describe = () => {
    slide!.layOut()
    // A box without a font scale shows its text at full size, so it counts as 100 000.
    return boxes.map(box => [box.shownText!.measured.fits, getBodyProps(box).textFit?.fontScale ?? 100_000] as const)
  }
  const before = describe()
  expect(before).toEqual([true, true, true, false].map(fits => [fits, 100_000]))
  editor.zyl_setSlideSize(width * 0.75, height)
  const scaled = describe()
  expect(scaled.map(([fits]) => fits)).toEqual([true, true, true, false])
  // Texts that fitted are made smaller to fit again. The last one did not fit before, so it keeps
  // its full size and still does not fit.
  expect(scaled.map(([, scale]) => scale < 100_000)).toEqual([true, true, true, false])
  // Texts in groups that already shrink are fitted again.
  editor.zyl_setSlideSize(width * 0.5, height)
  expect(describe().map(([fits]) => fits)).toEqual([true, true, true, false])
  editor.zyl_setSlideSize(width, height)
  // At the first size the font scales are gone again, instead of being kept from the smaller
  // slides.
  expect(describe()).toEqual(before)
  for (let step = 0; step < 3; step++) editor.zyl_undo()
  expect(describe()).toEqual(before)
})

test('a group that has grown with its text gets its size back with the size of the slides', async () => {
  const editor = await editorWithSlides(['One'])
  const { presentation, drawings } = editor
  const { width, height } = presentation.size
  const [slide] = presentation.slides
  editor.AddShapeOnCurrentPage('textRect')
  editor.zyl_enterText('Condensation and evaporation of water '.repeat(3))
  drawings!.activeText = undefined
  const picture = createPicture('a.png', 40, 20)
  presentation.runAction(SlideAction.Drawings, () => addDrawing(slide!, picture))
  for (const drawing of slide!.drawings.slice(-2)) selectDrawing(drawings!, drawing, 0)
  editor.zyl_groupDrawings()
  const group = slide!.drawings.at(-1) as CShapeGroup
  const frames = () => {
    slide!.layOut()
    // Two digits are enough to compare and hide rounding errors of the scaling.
    return [group, ...group.spTree].map(({ x, y, extX, extY }) => [x, y, extX, extY].map(side => side.toFixed(2)))
  }
  const before = frames()
  editor.zyl_setSlideSize(width * 0.75, height)
  // Scaling alone would give 0.75 of the height. More than 0.8 shows that the text box, and the
  // group with it, has grown because its text needs more room.
  expect(group.extY).toBeGreaterThan(Number(before[0]![3]) * 0.8)
  editor.zyl_setSlideSize(width, height)
  expect(frames()).toEqual(before)
})

test('drawings copied from larger slides are pasted onto the slide, the second time beside the first', async () => {
  const editor = await editorWithSlides(['One'])
  const { presentation, drawings } = editor
  const { width, height } = presentation.size
  editor.AddShapeOnCurrentPage('star5')
  const [slide] = presentation.slides
  // Puts the star near the right edge of the large slide, so that its place is outside once the
  // slide is half as wide.
  transformFields.offX.set(slide!.drawings[2]!, width - 100)
  selectDrawing(drawings!, slide!.drawings[2]!, 0)
  // The copy is made before the size changes and still has the place from the larger slide.
  const copied = copy(editor)
  editor.zyl_setSlideSize(width / 2, height)
  for (let i = 0; i < 2; i++) await editor.pasteData(ClipboardDataType.Internal, copied.internal!)
  // Leaves out the two placeholders and the original star.
  const edges = slide!.drawings.slice(3).map(({ bounds }) => Math.round(bounds.right))
  // The first copy is pushed back until its right edge is at the edge of the slide. The second is
  // 4 further to the right, so that it does not hide the first.
  expect(edges).toEqual([width / 2, width / 2 + 4])
})
