import { BulletColorType, FontCollection, ThemeColorSlot } from '../../common/base/constants/drawing-codes'
import { lazy } from '../../common/base/lazy'
import { applyBulletPreset } from '../../common/drawing/control/commands/bullet-presets'
import { CBullet, CBulletColor } from '../../common/drawing/format/bullets'
import { schemeColor } from '../../common/drawing/format/colors'
import { solidFill } from '../../common/drawing/format/fills'
import { CParagraphIndent, CParagraphSpacing } from '../../word/text/props/indent-spacing'
import { CParagraphProps, type Jc } from '../../word/text/props/paragraph-props'
import { CRunFonts, fontNamed } from '../../word/text/props/run-fonts'
import { CRunProps } from '../../word/text/props/run-props'
import { CTextListStyle } from '../../word/text/styles/text-list-style'
import { CTextStyles } from './page-props'

const levelCount = 9
const millimetresPerPoint = 25.4 / 72
/** Indent between the levels of a list, in mm. */
const levelStep = 12.7
/** Room for a bullet before its text, in mm per point of the font size. A number with its full stop fits in it too. */
const bulletWidth = 0.34

function themeFonts(collection: FontCollection): CRunFonts {
  const prefix = collection === FontCollection.major ? '+mj-' : '+mn-'
  const latin = fontNamed(`${prefix}lt`)
  return new CRunFonts({ Latin: latin, HAnsi: latin, EastAsia: fontNamed(`${prefix}ea`), CS: fontNamed(`${prefix}cs`) })
}

function textProps(size: number, collection: FontCollection = FontCollection.minor): CRunProps {
  return new CRunProps({
    FontSize: size,
    FontSizeCS: size,
    RFonts: themeFonts(collection),
    Unifill: solidFill(schemeColor(ThemeColorSlot.tx1)),
  })
}

/** Creates a list style from font sizes in points, one per level. The last size is used for all deeper levels. */
function listStyle(
  sizes: readonly number[],
  propsOf: (level: number, size: number) => CParagraphProps,
): CTextListStyle {
  const style = new CTextListStyle()
  for (let level = 0; level < levelCount; level++) {
    style.setLevel(level, propsOf(level, sizes[Math.min(level, sizes.length - 1)]!))
  }
  return style
}

function bulleted(level: number, size: number): CParagraphProps {
  const bullet = new CBullet()
  applyBulletPreset({ type: 0, subtype: 1 }, bullet)
  // Otherwise the default text style of some files would make the bullets black, even on dark slides.
  bullet.bulletColor = new CBulletColor({ type: BulletColorType.text })
  const room = size * bulletWidth
  return new CParagraphProps({
    Bullet: bullet,
    Ind: new CParagraphIndent({ Left: room + level * levelStep, FirstLine: -room }),
    Spacing: new CParagraphSpacing({ Line: 0.9, Before: (level === 0 ? 10 : 5) * millimetresPerPoint }),
    DefaultRunPr: textProps(size),
  })
}

/** Text styles of a new master. */
export const defaultTextStyles = lazy((): Readonly<CTextStyles> =>
  new CTextStyles({
    titleStyle: listStyle(
      [40],
      (_, size) =>
        new CParagraphProps({
          Spacing: new CParagraphSpacing({ Line: 0.9, Before: 0 }),
          DefaultRunPr: textProps(size, FontCollection.major),
        }),
    ),
    bodyStyle: listStyle([28, 24, 20, 18, 18], bulleted),
    otherStyle: listStyle([18], (_, size) => new CParagraphProps({ DefaultRunPr: textProps(size) })),
  }).share(),
)

export const defaultNotesStyle = lazy((): Readonly<CTextListStyle> =>
  listStyle(
    [12],
    (level, size) =>
      new CParagraphProps({ Ind: new CParagraphIndent({ Left: level * levelStep }), DefaultRunPr: textProps(size) }),
  ).share(),
)

/**
 * Returns the text style of a placeholder whose lines have no bullets. `size` is in points and applies to all levels.
 */
export function plainLines(size: number, alignment?: Jc): Readonly<CTextListStyle> {
  const noBullet = new CBullet()
  applyBulletPreset({ type: -1, subtype: -1 }, noBullet)
  return listStyle(
    [size],
    () =>
      new CParagraphProps({
        Jc: alignment,
        Bullet: noBullet,
        Ind: new CParagraphIndent({ Left: 0, FirstLine: 0 }),
        DefaultRunPr: new CRunProps({ FontSize: size, FontSizeCS: size }),
      }),
  ).share()
}
