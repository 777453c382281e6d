import { applyingToAll, visitTargets } from '../../../../word/blocks/container-selection'
import { addToParagraph } from '../../../../word/blocks/container-typing'
import {
  setParagraphAlignment,
  setParagraphBullet,
  setParagraphIndent,
  setParagraphSpacing,
  setParagraphTabs,
} from '../../../../word/blocks/format-commands'
import { getSelectionParagraphProps, getSelectionTextProps } from '../../../../word/blocks/property-queries'
import type { CBlockContainer } from '../../../../word/blocks/block-container'
import type { CParagraph } from '../../../../word/text/paragraph/paragraph'
import { setAllPr, setBidi } from '../../../../word/text/paragraph/paragraph-setters'
import type { LineRule } from '../../../../word/text/props/indent-spacing'
import type { CParagraphProps, Jc } from '../../../../word/text/props/paragraph-props'
import { VertAlign, type CRunProps, type RunPropsRequest } from '../../../../word/text/props/run-props'
import { CTextPrItem } from '../../../../word/text/run/text-pr-item'
import { CBullet } from '../../format/bullets'
import { applyBulletPreset, describeBullet } from '../commands/bullet-presets'
import type { GraphicObjectsController } from '../controller'
import { CParagraphPropsInfo, type CSelectedObjectInfo } from '../commands/interface-records'
import { formatTexts, getTargetTexts } from './text-commands'

/** Line and paragraph spacing for the user interface. Lengths are in mm. */
interface CParagraphSpacingInfo {
  readonly Line: number | undefined
  readonly LineRule: LineRule | undefined
  /** Space before the paragraph: "auto" if it is automatic, or undefined if it differs between paragraphs. */
  readonly Before: number | 'auto' | undefined
  /** Space after the paragraph, in the same form as `Before`. */
  readonly After: number | 'auto' | undefined
}

declare module '../../../editor/event-registry' {
  interface EngineEvents {
    zyl_onParaSpacingLine: [spacing: CParagraphSpacingInfo]
    zyl_onPrAlign: [alignment: Jc | undefined]
  }
}

/** Returns the common properties of all texts that are edited or selected. Properties that differ are undefined. */
function common<Props extends { intersect(other: Readonly<Props>): Props }>(
  controller: GraphicObjectsController,
  propsOf: (text: CBlockContainer) => Props | undefined,
): Props | undefined {
  const all = getTargetTexts(controller).flatMap(({ text, isWhole }) => {
    return (isWhole ? applyingToAll(text, propsOf) : propsOf(text)) ?? []
  })
  const [first, ...others] = all
  return first && others.reduce<Props>((props, other) => props.intersect(other), first)
}

export function getParagraphPropsOfSelection(controller: GraphicObjectsController): CParagraphProps | undefined {
  return common<CParagraphProps>(controller, getSelectionParagraphProps)
}

export function getTextPropsOfSelection(controller: GraphicObjectsController): CRunProps | undefined {
  return common<CRunProps>(controller, getSelectionTextProps)
}

/** Converts the properties of a paragraph to the form that the user interface displays. */
export function describeParagraph(
  props: Readonly<CParagraphProps>,
  text: Readonly<CRunProps>,
  styleName: string | undefined,
): CParagraphPropsInfo {
  const { Ind, Jc, Spacing, ContextualSpacing, KeepLines, KeepNext, PageBreakBefore, WidowControl } = props
  const { Shd, Brd, Tabs, DefaultTab, Bidi, Lvl, Bullet } = props
  const { VertAlign: alignment } = text
  return Object.assign(new CParagraphPropsInfo(), {
    Ind,
    Jc,
    Spacing,
    ContextualSpacing,
    KeepLines,
    KeepNext,
    PageBreakBefore,
    WidowControl,
    Shd,
    Brd,
    Tabs,
    DefaultTab,
    Bidi,
    Lvl,
    StyleName: styleName ?? '',
    Bullet: describeBullet(Bullet),
    Subscript: alignment === undefined ? undefined : alignment === VertAlign.SubScript,
    Superscript: alignment === undefined ? undefined : alignment === VertAlign.SuperScript,
    Strikeout: text.Strikeout,
    DStrikeout: text.DStrikeout,
    SmallCaps: text.SmallCaps,
    AllCaps: text.Caps,
    TextSpacing: text.Spacing,
    TextPosition: text.Position,
  })
}

/** Sends paragraph properties to the user interface and adds them to `found`, the objects at the cursor. */
export function reportParagraphProps(
  { owner }: GraphicObjectsController,
  props: Readonly<CParagraphProps>,
  text: Readonly<CRunProps>,
  found: CSelectedObjectInfo[],
  styleName?: string,
): void {
  const { Line, LineRule: rule, Before, BeforeAutoSpacing, After, AfterAutoSpacing } = props.Spacing
  owner.events?.raise('zyl_onParaSpacingLine', {
    Line,
    LineRule: rule,
    Before: shownSpacing(Before, BeforeAutoSpacing),
    After: shownSpacing(After, AfterAutoSpacing),
  })
  owner.events?.raise('zyl_onPrAlign', props.Jc)
  found.push({ kind: 'paragraph', value: describeParagraph(props, text, styleName) })
}

/**
 * Returns the spacing in mm, or "auto" if it is automatic. Undefined if only some paragraphs have automatic spacing.
 */
function shownSpacing(length: number | undefined, isAuto: boolean | undefined): number | 'auto' | undefined {
  return isAuto ? 'auto' : isAuto === undefined ? undefined : length
}

/**
 * Applies the fields that are set in `info` to all texts that are edited or selected, as one undo step. Does nothing if
 * they are protected.
 */
export function applyParagraphPropsInfo(controller: GraphicObjectsController, info: CParagraphPropsInfo): void {
  formatTexts(controller, text => {
    const { Ind, Jc: alignment, Spacing, Bidi, Tabs, DefaultTab, Bullet: choice } = info
    if (Ind) setParagraphIndent(text, Ind.toObject())
    if (alignment !== undefined) setParagraphAlignment(text, alignment)
    if (Spacing) setParagraphSpacing(text, Spacing)
    if (Bidi !== undefined) visitTargets(text, paragraph => setBidi(paragraph, Bidi))
    if (Tabs) setParagraphTabs(text, Tabs)
    if (DefaultTab !== undefined) visitTargets(text, paragraph => setDefaultTab(paragraph, DefaultTab))
    if (choice) {
      const bullet = new CBullet()
      applyBulletPreset(choice, bullet)
      setParagraphBullet(text, bullet)
    }
    const request = textRequest(info)
    if (Object.keys(request).length > 0) addToParagraph(text, new CTextPrItem(request))
  })
}

function setDefaultTab(paragraph: CParagraph, distance: number): void {
  const next = paragraph.pr.copy()
  next.DefaultTab = distance
  setAllPr(paragraph, next)
}

/**
 * Returns the text formatting that `info` asks for. Single and double strikethrough exclude each other, and so do small
 * and all capitals.
 */
function textRequest(info: CParagraphPropsInfo): RunPropsRequest {
  const { Subscript, Superscript, Strikeout, DStrikeout, SmallCaps, AllCaps, TextSpacing } = info
  const alignment = Subscript ? VertAlign.SubScript : Superscript ? VertAlign.SuperScript : VertAlign.Baseline
  return {
    ...((Subscript !== undefined || Superscript !== undefined) && { VertAlign: alignment }),
    ...(Strikeout !== undefined && { Strikeout, DStrikeout: false }),
    ...(DStrikeout !== undefined && { DStrikeout, ...(DStrikeout && { Strikeout: false }) }),
    ...(SmallCaps !== undefined && { SmallCaps, Caps: false }),
    ...(AllCaps !== undefined && { Caps: AllCaps, ...(AllCaps && { SmallCaps: false }) }),
    ...(TextSpacing !== undefined && { Spacing: TextSpacing }),
  }
}
