/*
 * Builds random drawings for tests and sends them through the content writer and loader.
 * RandomDrawings draws all its choices from one seeded generator, and its small builders for
 * colours, fills, lines and effects feed the larger ones for shapes, pictures and groups, up to a
 * whole page. Because the generator is shared, the order of the draws matters: adding, removing or
 * moving one changes the drawings that later draws produce for the same seed.
 */
import { Random } from '../../../../../test/random'
import {
  BlendMode,
  BulletType,
  c_oDashType,
  c_oZylLineJoinType,
  EffectContainerType,
  LineEndSize,
  LineEndType,
  PathShade,
  PresetPattern,
  RectAlignment,
  TextAnchor,
  TextAutofit,
  ThemeColorSlot,
  TileFlip,
  VerticalText,
} from '../../base/constants/drawing-codes'
import { BinaryStreamReader } from '../../base/binary-stream-reader'
import { MemoryStream } from '../../base/memory-stream'
import { CBullet, CBulletType } from '../../drawing/format/bullets'
import { CColorModifierList } from '../../drawing/format/color-modifiers'
import { CDrawingColor, CPresetColor, CSystemColor, rgbColor, schemeColor } from '../../drawing/format/colors'
import { CEffectList } from '../../drawing/format/effects'
import {
  CEffectAlphaModFix,
  CEffectBlur,
  CEffectContainer,
  CEffectDuotone,
  CEffectFill,
  CEffectFillOverlay,
  CEffectOuterShadow,
  CEffectReflection,
  CFillSpec,
  CGradientFillSpec,
  CGradientStop,
  CGroupFillSpec,
  CLinearShade,
  CNoFillSpec,
  CPathShade,
  CPatternFillSpec,
  CPictureFillSpec,
  CRelativeRect,
  CSolidFillSpec,
  CStretch,
  CTile,
  type Effect,
  type FillKind,
} from '../../drawing/format/fills'
import { CHyperlinkSpec } from '../../drawing/format/hyperlink'
import { CLineEndSpec, CLineJoin, CLineSpec } from '../../drawing/format/lines'
import { CTextAutofit, CTextWarp } from '../../drawing/format/text-body-properties'
import { CTransform2D } from '../../drawing/format/transform'
import { CConnectorShape } from '../../drawing/objects/shape/connector-shape'
import { setLock } from '../../drawing/objects/drawing-locks'
import { drawingFields, nonVisualFields, shapeFields } from '../../drawing/objects/drawing-props'
import { placedGroup, placedPicture, TestPage } from '../../drawing/objects/drawings.test-model'
import { GeometryBuilder, GuideFormula } from '../../drawing/geometry/geometry'
import type { GraphicObjectBase } from '../../drawing/objects/graphic-object-base'
import { presetGeometry } from '../../drawing/geometry/preset-geometries'
import { setBlipFill } from '../../drawing/objects/picture/picture-fill-changes'
import { addToGroup, CShapeGroup } from '../../drawing/objects/shape/shape-group'
import { shapeWith } from '../../drawing/objects/shape/shapes.test-model'
import { CHyperlinkContainer } from '../../../word/text/containers/hyperlink-container'
import { createTextRun } from '../../../word/text/fields/field-result'
import { CParagraphProps, Jc } from '../../../word/text/props/paragraph-props'
import { CRunProps } from '../../../word/text/props/run-props'
import { DrawingContentLoader, type ContentLoaderOptions } from './content-loader'
import { DrawingContentWriter, type ContentWriterOptions } from './content-writer'

export function written(drawings: readonly GraphicObjectBase[], options?: ContentWriterOptions): readonly Uint8Array[] {
  // One writer serves all drawings, so they share their numbers. A connector can then refer to a
  // drawing whose record is written after its own, because the number is assigned on first request
  // and stays the same.
  const writer = new DrawingContentWriter(options)
  return drawings.map(drawing => {
    const stream = new MemoryStream()
    writer.writeDrawing(stream, drawing)
    return stream.getData()
  })
}

/**
 * Reads the records with one loader and one parent, so that all drawings are numbered in the same
 * scope and connectors can find them. A record that can't be read leaves undefined at its
 * position, which keeps the result aligned with `records`.
 */
export function read(
  records: readonly Uint8Array[],
  options?: ContentLoaderOptions,
  page = new TestPage(),
): readonly (GraphicObjectBase | undefined)[] {
  const loader = new DrawingContentLoader(options)
  const drawings = records.map(record => loader.readDrawing(new BinaryStreamReader(record), record.length, page))
  // Attaches the connectors. It can't happen earlier, because a connector may come before the
  // drawings that it joins.
  loader.end()
  return drawings
}

/** Creates random connectors, shapes, pictures and groups with most of the properties that they can have. */
export class RandomDrawings {
  private readonly random: Random

  constructor(seed: number) {
    this.random = new Random(seed)
  }

  private maybe<Value>(value: () => Value): Value | undefined {
    // The value is a function, so that the draws inside it happen only if it is chosen.
    return this.random.below(2) ? value() : undefined
  }

  private color(): CDrawingColor {
    const { random } = this
    // All four candidates are created before one is picked, so the draw for the red value happens
    // even if another colour wins.
    const color = random.pick(
      rgbColor(random.below(256), 20, 30),
      schemeColor(ThemeColorSlot.accent2),
      new CDrawingColor({ color: new CPresetColor({ id: 'tomato' }) }),
      new CDrawingColor({ color: new CSystemColor({ id: 'windowText', R: 1, G: 2, B: 3 }) }),
    )
    const result = color.copy()
    result.mods = this.maybe(() => CColorModifierList.of(['lumMod', 75_000], ['alpha', random.below(100_000)]))
    return result
  }

  private rect(): CRelativeRect {
    // The left edge is 0 to 49 and the right one 60, the top is 0 and the bottom 71 to 100, so the
    // rectangle is never empty or reversed.
    return new CRelativeRect({ l: this.random.below(50), t: 0, r: 60, b: 100 - this.random.below(30) })
  }

  private effect(): Effect {
    const { random } = this
    // Effects can nest: a container holds another effect, and a fill can be a picture fill with an
    // effect of its own. No depth limit stops this. It ends by chance, because the other choices
    // lead no further.
    const kind = random.below(6)
    if (kind === 0) return new CEffectAlphaModFix({ amt: random.below(100_000) })
    if (kind === 1) return new CEffectBlur({ rad: 12_700, grow: false })
    if (kind === 2) return new CEffectDuotone({ colors: [this.color(), this.color()] })
    if (kind === 3) return new CEffectFill({ fill: this.fill() })
    if (kind === 4) return new CEffectContainer({ contType: EffectContainerType.tree, effects: [this.effect()] })
    return new CEffectFillOverlay({ blend: BlendMode.mult, fill: this.fill() })
  }

  private pictureFill(): CPictureFillSpec {
    const { random } = this
    // The optional parts are drawn independently, so a fill can have both a tile and a stretch, or
    // neither. The picture is either a plain file name or a web address.
    return new CPictureFillSpec({
      rasterImageId: random.pick('photo.png', 'other.jpg', 'https://example.com/a.png'),
      rotWithShape: this.maybe(() => true),
      srcRect: this.maybe(() => this.rect()),
      tile: this.maybe(() => new CTile({ tx: 5, sx: 50_000, flip: TileFlip.xy, algn: RectAlignment.ctr })),
      stretch: this.maybe(() => new CStretch({ fillRect: this.maybe(() => this.rect()) })),
      effects: this.maybe(() => [this.effect()]),
    })
  }

  private fillKind(): FillKind {
    const { random } = this
    const kind = random.below(7)
    if (kind === 0) return new CNoFillSpec()
    if (kind === 1) return new CGroupFillSpec()
    if (kind === 2) return this.pictureFill()
    if (kind === 3)
      return new CPatternFillSpec({ ftype: PresetPattern.cross, fgClr: this.color(), bgClr: this.color() })
    // Kinds 5 and 6 both give a solid fill, which makes it twice as likely as the others. Only
    // kind 4 gets past this line, to the gradient.
    if (kind > 4) return new CSolidFillSpec({ color: this.color() })
    return new CGradientFillSpec({
      gsLst: [
        new CGradientStop({ pos: 0, color: this.color() }),
        new CGradientStop({ pos: 90_000, color: this.color() }),
      ],
      lin: this.maybe(() => new CLinearShade({ angle: 5_400_000, scale: true })),
      path: this.maybe(() => new CPathShade({ path: PathShade.rect, rect: this.rect() })),
    })
  }

  fill(): CFillSpec {
    // The result is 0 to 252.45 and mostly not a whole number: a draw of 50 gives 127.5. This also
    // tests how fractions are stored.
    return new CFillSpec({ fill: this.fillKind(), transparent: this.maybe(() => (255 * this.random.below(100)) / 100) })
  }

  private line(): CLineSpec {
    const { random } = this
    return new CLineSpec({
      fill: this.maybe(() => this.fill()),
      prstDash: random.pick(undefined, c_oDashType.lgDashDot),
      lineJoin: this.maybe(() => new CLineJoin({ type: c_oZylLineJoinType.miter, limit: 800_000 })),
      tailEnd: this.maybe(() => new CLineEndSpec({ type: LineEndType.arrow, w: LineEndSize.lg, len: LineEndSize.sm })),
      w: random.pick(undefined, 12_700, 3175),
    })
  }

  private effects(): CEffectList {
    // If neither effect is drawn, the list is empty but present. That differs from having no list,
    // which look() can choose as well.
    return new CEffectList({
      outerShdw: this.maybe(() => new CEffectOuterShadow({ dist: 50_800, sx: 90_000, color: this.color() })),
      reflection: this.maybe(() => new CEffectReflection({ stA: 50_000, endPos: 35_000, fadeDir: 5_400_000 })),
    })
  }

  /** Returns a custom outline with everything that an outline can have. */
  private outline(): GeometryBuilder {
    // The guide x1 is w * adj / 100000, so with adj at 25000 it is a quarter of the width.
    // Handles, text rectangle and path all refer to it by name. The path uses the commands 1 to 6
    // once each, with numbers mixed with guide names, so that both kinds of argument are stored.
    return new GeometryBuilder()
      .setAdjValue('adj', '25000')
      .addGuide('x1', GuideFormula['*/'], 'w', 'adj', '100000')
      .addHandleXY('adj', '0', '50000', undefined, undefined, undefined, 'x1', 't')
      .addHandlePolar('adj', '0', '360', undefined, undefined, undefined, 'x1', 'b')
      .addCnx('cd4', 'hc', 'b')
      .addRect('l', 't', 'x1', 'b')
      .startPath({ pathW: 100, pathH: 50, fill: this.random.pick('norm', 'none', 'lighten') })
      .addPathCommand(1, 0, 'x1')
      .addPathCommand(2, 100, 50)
      .addPathCommand(3, 10, 'x1', 'cd4', 5_400_000)
      .addPathCommand(4, 1, 2, 3, 4)
      .addPathCommand(5, 1, 2, 3, 4, 5, 6)
      .addPathCommand(6)
  }

  private look<Drawing extends GraphicObjectBase>(drawing: Drawing): Drawing {
    const { random } = this
    // This field and the next three are set even if nothing was drawn. They then receive
    // undefined, in place of what the caller's drawing had.
    shapeFields.fill.set(
      drawing,
      this.maybe(() => this.fill()),
    )
    shapeFields.ln.set(
      drawing,
      this.maybe(() => this.line()),
    )
    shapeFields.effectLst.set(
      drawing,
      this.maybe(() => this.effects()),
    )
    shapeFields.sp3d.set(
      drawing,
      this.maybe(() => Uint8Array.of(1, 2, 3)),
    )
    const common = drawing.props.nonVisual.cNvPr.copy()
    common.name = `Drawing ${random.below(100)}`
    common.descr = this.maybe(() => 'What is to be seen')
    common.hlinkClick = this.maybe(
      () => new CHyperlinkSpec({ id: 'https://example.com/', snd: 'a.wav', history: true }),
    )
    nonVisualFields.cNvPr.set(drawing, common)
    // A lock can be on, off or not set, and these three states must stay distinct in a file.
    setLock(drawing, 'noMove', random.pick(true, false, undefined))
    return drawing
  }

  shape(page: TestPage): GraphicObjectBase {
    const { random } = this
    // The first number is 0 to 49 and the third 30 to 69.
    const box = [random.below(50), 20, 30 + random.below(40), 25] as const
    const body = {
      anchor: random.pick(TextAnchor.b, undefined),
      vert: random.pick(VerticalText.vert270, undefined),
      lIns: random.pick(1, undefined),
      prstTxWarp: this.maybe(() => new CTextWarp({ prst: 'textWave1' })),
      textFit: this.maybe(() => new CTextAutofit({ type: TextAutofit.normAutofit, fontScale: 90_000 })),
    }
    // Covers a text without characters, a single paragraph, and two paragraphs with a tab in the
    // second.
    const text = random.pick('', 'Some text', 'Two\nparagraphs\twith a tab')
    const shape = this.look(shapeWith(text, { preset: random.pick('star5', 'rect', 'cloud'), box, body, size: 10.5 }))
    drawingFields.parent.set(shape, page)
    // Half of the shapes swap their preset outline for the custom one. This has to come after
    // shapeWith, which applies the preset.
    if (random.below(2)) shapeFields.geometry.set(shape, this.outline().build())
    for (const paragraph of shape.getParagraphs()) {
      // About half of the paragraphs keep their plain text. The others get a bullet, a level and
      // centring, and a link whose run has a random fill.
      if (!random.below(2)) continue
      paragraph.pr = new CParagraphProps({
        Jc: Jc.Center,
        Lvl: 1,
        Bullet: new CBullet({ bulletType: new CBulletType({ type: BulletType.character, char: '•' }) }),
      }).share()
      const linked = new CRunProps({ Bold: true, TextFill: this.fill() }).share()
      paragraph.fill([
        new CHyperlinkContainer({ address: 'https://example.com/' }).fill([createTextRun('link', linked)]),
      ])
    }
    return shape
  }

  picture(): GraphicObjectBase {
    const picture = this.look(placedPicture({ x: 5, width: 30, height: 20, rot: 1.5 }))
    // The picture itself is a fill separate from the shape fill that look() may have set, so a
    // picture can have both.
    setBlipFill(picture, this.pictureFill())
    shapeFields.geometry.set(picture, presetGeometry('rect'))
    return picture
  }

  group(page: TestPage, depth = 0): CShapeGroup {
    const group = placedGroup({ x: 1, y: 2, width: 60, height: 50, flipH: true }, [2, 0.5])
    // A group gets one to three members, so it is never empty.
    for (let count = 1 + this.random.below(3); count > 0; count--) {
      // One member in three is a group while depth is below 2. The group on the page has depth 0,
      // so groups nest at most three levels deep. At depth 2 the second draw is skipped.
      const member = depth < 2 && this.random.below(3) === 0 ? this.group(page, depth + 1) : this.member(page)
      // shape() has made the page the parent. That is cleared first, because the member is about
      // to belong to the group.
      drawingFields.parent.set(member, undefined)
      addToGroup(group, member)
    }
    const props = group.props.copy()
    // writeDrawingObject chooses between two record types for groups by this flag, so both get
    // tested.
    props.isSecondKind = this.random.pick(true, undefined)
    group.props = props.share()
    return group
  }

  private member(page: TestPage): GraphicObjectBase {
    return this.random.below(2) ? this.picture() : this.shape(page)
  }

  /** Returns a connector, a shape, a picture and a group on `page`. The connector joins the shape and the picture. */
  page(page = new TestPage()): readonly GraphicObjectBase[] {
    // These come before the connector, which needs the ids of the first two.
    const drawings = [this.shape(page), this.picture(), this.group(page)]
    const connector = this.look(new CConnectorShape())
    shapeFields.xfrm.set(connector, new CTransform2D({ offX: 1, offY: 2, extX: 3, extY: 4, flipV: true }))
    shapeFields.geometry.set(connector, presetGeometry('bentConnector3'))
    const ties = connector.props.nonVisual.cNvCxnSpPr.copy()
    // The start joins the shape at site 0 and the end joins the picture at site 2. Site 0 shows
    // that a zero isn't mistaken for a missing value.
    Object.assign(ties, { stCxnId: drawings[0]?.id, stCxnIdx: 0, endCxnId: drawings[1]?.id, endCxnIdx: 2 })
    nonVisualFields.cNvCxnSpPr.set(connector, ties)
    // With the connector first, its record is read before those of its targets. This tests that
    // attaching waits until the end.
    const all = [connector, ...drawings]
    for (const drawing of all) {
      // Both settings are needed for the connector. When writing, attachedNumber ignores a target
      // that is deleted or whose parent gives another scope, and the end would be stored as
      // unattached.
      drawingFields.deleted.set(drawing, false)
      drawingFields.parent.set(drawing, page)
    }
    return all
  }
}
