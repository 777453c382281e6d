/** Positions of the caption and the icon of a button, in mm of its upright box. */
import { millimetresPerInch, millimetresPerPoint } from '../../common/base/constants/units'
import type { RendererBase } from '../../common/graphics/renderer-base'
import { imageLoader } from '../../common/images/image-loader'
import { drawColumn } from '../../word/blocks/container-drawing'
import { PdfAlignment, PdfButtonLayout, PdfHighlight, PdfScaleWhen } from '../module/pdf-codes'
import { drawUpright } from './field-appearance'
import {
  createContent,
  fillContent,
  layOutContent,
  placeContent,
  textLookOf,
  type CPdfFieldContent,
} from './field-content'
import { CPdfButtonProps } from './field-props'
import type { CPdfPushButton } from './push-button'
import { getBorderWidths } from './widget-geometry'

interface Box {
  readonly x: number
  readonly y: number
  readonly width: number
  readonly height: number
}

interface Size {
  readonly width: number
  readonly height: number
}

const { TextOnly, IconOnly, IconTextV, TextIconV, IconTextH, TextIconH } = PdfButtonLayout
/**
 * Font size for a button whose own size is 0 or not set.
 */
const usualSize = 12
/**
 * An image counts as having 96 pixels per inch, so 96 pixels become 25.4 mm.
 */
const millimetresPerPixel = millimetresPerInch / 96
/**
 * Used when the field has no button settings, so that the getters below can read them without a
 * check.
 */
const noButton = new CPdfButtonProps().share()

/** Returns the places for the icon and the caption. The icon gets the space that the caption doesn't need. */
function splitButton(layout: PdfButtonLayout, box: Box, caption: Size): { readonly icon: Box; readonly caption: Box } {
  const { x, y, width, height } = box
  // What remains beside or above the caption, never less than 0. In a box 20 high, a caption of 5
  // leaves 15 for the icon. A caption of 30 leaves 0 and gets the whole 20.
  const [across, down] = [Math.max(width - caption.width, 0), Math.max(height - caption.height, 0)]
  switch (layout) {
    case IconTextV:
      return { icon: { ...box, height: down }, caption: { ...box, y: y + down, height: height - down } }
    case TextIconV:
      return { icon: { ...box, y: y + height - down, height: down }, caption: { ...box, height: height - down } }
    case IconTextH:
      return { icon: { ...box, width: across }, caption: { ...box, x: x + across, width: width - across } }
    case TextIconH:
      return { icon: { ...box, x: x + width - across, width: across }, caption: { ...box, width: width - across } }
    default:
      // With only one of the two, or with both on top of each other, nothing is divided.
      return { icon: box, caption: box }
  }
}

/** Returns where a picture of this size is shown in its box. */
function placeIcon(
  { iconX = 0.5, iconY = 0.5, isStretched, scaleWhen = PdfScaleWhen.Always }: Readonly<CPdfButtonProps>,
  { x, y, width, height }: Box,
  icon: Size,
): Box {
  // The largest factor at which the whole picture still fits. A 20 x 20 picture in a 40 x 20 box
  // gets min(2, 1) = 1.
  const fitting = Math.min(width / icon.width, height / icon.height)
  const isScaled =
    scaleWhen === PdfScaleWhen.Always ||
    (scaleWhen === PdfScaleWhen.TooSmall && fitting > 1) ||
    (scaleWhen === PdfScaleWhen.TooBig && fitting < 1)
  // Stretching gives up the proportions, but only if the picture may be scaled at all in this
  // case.
  if (isScaled && isStretched) return { x, y, width, height }
  const times = isScaled ? fitting : 1
  const shown = { width: icon.width * times, height: icon.height * times }
  // iconY counts from the bottom while y grows downwards, hence 1 - iconY. With 10 mm to spare, 0
  // moves the picture down by 10 and 1 leaves it at the top.
  return { x: x + (width - shown.width) * iconX, y: y + (height - shown.height) * (1 - iconY), ...shown }
}

export class ButtonFace {
  private readonly button: CPdfPushButton
  private content: CPdfFieldContent | undefined = undefined
  /**
   * What the content was last filled with. The props are compared by identity, so a change must
   * come as a new object to be noticed.
   */
  private filled: { readonly props: object; readonly caption: string } | undefined = undefined

  constructor(button: CPdfPushButton) {
    this.button = button
  }

  private get props(): Readonly<CPdfButtonProps> {
    return this.button.props.button ?? noButton
  }

  /**
   * Caption for the current state. The button can have different captions while it is pressed or the mouse is over it.
   */
  private get caption(): string {
    const { caption = '', downCaption, rolloverCaption, layout } = this.props
    if (layout === IconOnly) return ''
    const { isPressed, isHovered } = this.button
    // A state without a caption of its own, or with an empty one, falls back to the normal
    // caption. Being pressed takes precedence over being hovered.
    return (isPressed ? downCaption : isHovered && rolloverCaption) || caption
  }

  private get icon(): string | undefined {
    const { icon, downIcon, rolloverCaption, rolloverIcon, layout = TextOnly } = this.props
    // A missing layout counts as text only, so an icon is shown only if the layout asks for it.
    if (layout === TextOnly) return undefined
    const { isPressed, isHovered } = this.button
    return (isPressed ? downIcon : isHovered && rolloverCaption && rolloverIcon) || icon
  }

  /** Area of the caption and the icon. The highlight "push" moves it by the width of the border. */
  private get box(): Box {
    const { box, props, isPressed } = this.button
    const { left, top, right, bottom } = getBorderWidths(props)
    // The content keeps a distance of twice the border width from each edge, or none if it may
    // cover the border.
    const times = this.props.fitsToBounds ? 0 : 2 * millimetresPerPoint
    const isPushed = isPressed && this.props.highlight === PdfHighlight.Push
    // Without a width, the border counts as 1 point. Only the position gets this offset and not
    // the size, so the content moves right and down without shrinking.
    const push = isPushed ? (props.border?.width ?? 1) * millimetresPerPoint : 0
    return {
      x: left * times + push,
      y: top * times + push,
      width: box.width - (left + right) * times,
      height: box.height - (top + bottom) * times,
    }
  }

  layOut(): void {
    const { button, caption } = this
    const { props } = button
    const content = (this.content ??= createContent(button))
    // Filling is skipped while props and caption are the same. Measuring and placing below still
    // happen in every call, because the box can change without them.
    if (this.filled?.props !== props || this.filled.caption !== caption) {
      const look = textLookOf(props, props.fontSize || usualSize)
      // Lines are aligned left because the measured block is centred as a whole further down.
      fillContent(content, caption, { ...look, alignment: PdfAlignment.Left })
      this.filled = { props, caption }
      // The paragraphs are read back through the getter "text", so the content must exist and be
      // filled before this call.
      button.page?.document?.editor?.needFonts(button.getParagraphs())
    }
    const size = layOutContent(content)
    const { x, y, width, height } = splitButton(this.props.layout ?? TextOnly, this.box, size).caption
    // Centres the caption in its part. If it is larger than the part, the offset is negative and
    // it sticks out equally on both sides.
    placeContent(content, x + (width - size.width) / 2, y + (height - size.height) / 2, button.box.toPage)
  }

  paint(renderer: RendererBase): void {
    // Pressing or hovering can change the caption without a new layout, so it is brought up to
    // date before painting.
    this.layOut()
    const { content, button, icon, caption } = this
    if (!content) return
    drawUpright(button, renderer, () => {
      // As long as no picture is found, only the caption is painted.
      const picture = icon ? imageLoader.findForPainting(icon) : undefined
      if (picture && icon) {
        // An empty caption must take no space here, so that the icon gets the whole box in every
        // layout.
        const size = caption === '' ? { width: 0, height: 0 } : layOutContent(content)
        const [width, height] = [picture.naturalWidth, picture.naturalHeight].map(side => side * millimetresPerPixel)
        const room = splitButton(this.props.layout ?? TextOnly, this.box, size).icon
        const frame = placeIcon(this.props, room, { width: width!, height: height! })
        renderer.drawImage(icon, frame.x, frame.y, frame.width, frame.height)
      }
      // Drawn after the icon, so that the caption stays on top where both share the box.
      if (caption !== '') drawColumn(content, 0, renderer)
    })
  }

  /**
   * Undefined until the first layout. The button then reports no paragraphs.
   */
  get text(): CPdfFieldContent | undefined {
    return this.content
  }
}
