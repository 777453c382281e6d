/*
 * Shows and changes the format of the selected text: font, size, colours, alignment, lists, indent
 * and letter spacing. The pages observe the shared selection store and keep no copy of the format.
 * A control calls the editor, and what it shows changes only once the store holds a new format.
 * Rarely used settings and colours are on pages of their own, opened from the main one. Values
 * that the store doesn't know appear as empty or switched off.
 */
import { observer } from 'mobx-react-lite'
import { millimetresPerPoint } from '../../../../../../engine/common/base/constants/units'
import type { TextProperty } from '../../../../../../engine/word/blocks/text-properties'
import { Jc } from '../../../../../../engine/word/text/props/paragraph-props'
import { VertAlign } from '../../../../../../engine/word/text/props/run-props'
import { FontPage } from '../../fonts/font-page'
import { useServices } from '../../services/services-context'
import { Page, usePages } from '../../ui/pages'
import { ChoiceRow, Row, Rows, StepperRow, SwitchRow } from '../../ui/rows'
import { Metric } from '../../utils/metric'
import { numberText } from '../../utils/number-text'
import { ThemeColor } from '../../utils/theme-color'
import { ColorPage } from '../colors/color-page'
import { HighlightColorPalette } from '../colors/highlight-color-palette'
import { textEditorOf } from './text-editor'
import { storeSelectionFormat } from './selection-format'
import { ChoicePage, type ChoicePageRow, choicePages, chosenText } from './choice-pages'
import { paletteColor, textColor } from './colors'

/**
 * Both properties together decide how much of the page appears. Without `lists` there are no
 * paragraph settings and no highlight, whatever `isPlain` says. An empty array still counts as
 * given, so it shows the alignment, line spacing and indent.
 */
interface TextPageProps {
  /**
   * Kinds of lists that the application's text can have. Missing for the text of a whole chart, which only has
   * character formatting.
   */
  readonly lists?: readonly ChoicePageRow[]
  /** Whether the file can store only character formatting and alignment, but no lists, distances or highlights. */
  readonly isPlain?: boolean
}

/** Page for the format of the selected text, and for the lists and line spacing of its paragraphs. */
export const TextPage = observer(function TextPage({ lists, isPlain = false }: TextPageProps) {
  const services = useServices()
  const pages = usePages()
  // Both are undefined while there is no format, so the code below reads them with `?.` and the
  // page still renders.
  const { text: props, paragraph } = storeSelectionFormat.format ?? {}
  const text = (name: string) => services.translation.t(`Edit.${name}`)
  const editor = () => textEditorOf(services)
  // Each `value` is also the name of the text property sent to the editor. `as const` keeps these
  // names as literal types, which `zyl_setTextProperty` needs.
  const switches = [
    { value: 'bold', icon: 'bold', label: text('textBold'), isOn: props?.Bold },
    { value: 'italic', icon: 'italic', label: text('textItalic'), isOn: props?.Italic },
    { value: 'underline', icon: 'underline', label: text('textUnderline'), isOn: props?.Underline },
    { value: 'strikeout', icon: 'strikeout', label: text('textStrikeout'), isOn: props?.Strikeout },
  ] as const
  // The values are compared with the paragraph's `Jc`. Pressing a button calls a toggle command,
  // so the editor decides what happens to an alignment that is already set.
  const alignments = [
    { value: Jc.Left, icon: 'align-start', label: text('textAlignLeft') },
    { value: Jc.Center, icon: 'align-center', label: text('textAlignCenter') },
    { value: Jc.Right, icon: 'align-end', label: text('textAlignRight') },
    { value: Jc.Justify, icon: 'align-justify', label: text('textJustified') },
  ]
  // An undefined state counts as off. As the buttons send the opposite of this result, the first
  // press on such a property switches it on.
  const isOn = (name: TextProperty) => switches.find(({ value }) => value === name)?.isOn ?? false
  // The getter goes back to the store instead of using `props`, which belongs to one render. This
  // way the font page can show a font that changes while it is open.
  const chooseFont = () =>
    pages.open(
      <FontPage
        title={text('textFont')}
        getFontName={() => storeSelectionFormat.format?.text.RFonts.Latin?.Name}
        onChange={name => editor()?.zyl_setTextProperty('fontName', name)}
      />,
    )
  // A missing colour is sent as `null`, the explicit value for no colour of its own.
  const chooseColor = () =>
    pages.open(
      <ColorPage
        title={text('textTextColor')}
        getColor={() => paletteColor(storeSelectionFormat.format?.color)}
        onChange={color => editor()?.zyl_setTextProperty('color', color ?? null)}
      />,
    )
  // With `lists` and not `isPlain`, the second group has the alignment, a row for each kind of
  // list, the line spacing and the indent. With `isPlain`, only the alignment is left of these.
  return (
    <>
      <Rows>
        <Row title={text('textFont')} value={props?.RFonts.Latin?.Name} opensPage onClick={chooseFont} />
        <StepperRow
          title={text('textSize')}
          value={props?.FontSize === undefined ? undefined : numberText(props.FontSize)}
          lessText={text('textSmaller')}
          moreText={text('textLarger')}
          onStep={isMore => editor()?.zyl_changeFontSize(isMore)}
        />
        <ChoiceRow
          label={text('textText')}
          options={switches}
          isOn={isOn}
          onChoose={name => editor()?.zyl_setTextProperty(name, !isOn(name))}
        />
        <Row title={text('textTextColor')} opensPage onClick={chooseColor} />
        {!isPlain && lists && (
          <Row title={text('textHighlightColor')} opensPage onClick={() => pages.open(<HighlightPage />)} />
        )}
        <Row title={text('textAdditional')} opensPage onClick={() => pages.open(<AdditionalPage />)} />
      </Rows>
      {lists && (
        <Rows>
          <ChoiceRow
            label={text('textAlign')}
            options={alignments}
            isOn={alignment => paragraph?.Jc === alignment}
            onChoose={alignment => editor()?.zyl_toggleAlignment(alignment)}
          />
          {(isPlain ? [] : [...lists, choicePages.lineSpacing]).map(row => (
            <Row
              key={row.title}
              title={text(row.title)}
              value={chosenText(row, text)}
              opensPage
              onClick={() => pages.open(<ChoicePage row={row} />)}
            />
          ))}
          {!isPlain && (
            <StepperRow
              title={text('textIndent')}
              value={paragraph?.Ind.Left === undefined ? undefined : Metric.lengthText(paragraph.Ind.Left)}
              lessText={text('textLessIndent')}
              moreText={text('textMoreIndent')}
              onStep={isMore => editor()?.zyl_changeIndent(isMore)}
            />
          )}
        </Rows>
      )}
    </>
  )
})

const HighlightPage = observer(function HighlightPage() {
  const services = useServices()
  // There are three cases: `null` means that the text has no highlight and marks "transparent" in
  // the palette, undefined means that it isn't known and marks nothing, and a colour is converted
  // to the hex text that the palette compares.
  const shown = storeSelectionFormat.format?.highlight
  const choose = (color: string) => {
    // The palette uses the word "transparent" for no highlight, but the editor expects `null`.
    // Other choices are hex texts, which are split into their red, green and blue parts first.
    const value = color === 'transparent' ? null : textColor(ThemeColor.getRgbColor(color))
    textEditorOf(services)?.zyl_setTextProperty('highlight', value)
  }
  return (
    <Page title={services.translation.t('Edit.textHighlightColor')}>
      <HighlightColorPalette
        current={shown === null ? 'transparent' : shown && ThemeColor.getHexColor(...shown)}
        onChange={choose}
      />
    </Page>
  )
})

/** Step of the letter spacing, in points. */
const spacingStep = 0.5
/** Largest letter spacing, in points. */
const widestSpacing = 100

/** Page with the text formats that are needed less often. */
const AdditionalPage = observer(function AdditionalPage() {
  const services = useServices()
  const { text: props, letterSpacing } = storeSelectionFormat.format ?? {}
  const text = (name: string) => services.translation.t(`Edit.${name}`)
  // Superscript and subscript are two values of the same property, so at most one of their
  // switches is on. The others each have a flag of their own.
  const rows: readonly (readonly [name: TextProperty, title: string, isOn: boolean | undefined])[] = [
    ['doubleStrikeout', 'textDoubleStrikeout', props?.DStrikeout],
    ['superscript', 'textSuperscript', props?.VertAlign === VertAlign.SuperScript],
    ['subscript', 'textSubscript', props?.VertAlign === VertAlign.SubScript],
    ['smallCaps', 'textSmallCaps', props?.SmallCaps],
    ['allCaps', 'textAllCaps', props?.Caps],
  ]
  // Converts from millimetres to points and rounds to one decimal, which removes traces of the
  // conversion: 1.4999 becomes 1.5. An unknown spacing counts as 0 here, so that stepping has a
  // start, although the row shows no value for it.
  const spacing = Math.round(((letterSpacing ?? 0) / millimetresPerPoint) * 10) / 10
  const stepSpacing = (isMore: boolean) => {
    // Steps start from the rounded value, so repeated steps don't add up rounding errors. From 0,
    // one step down gives -0.5, which moves the letters closer together.
    const next = spacing + (isMore ? spacingStep : -spacingStep)
    // Keeps the result between -100 and 100 points. A step up from 99.8 would give 100.3 and is
    // cut to 100.
    const points = Math.max(-widestSpacing, Math.min(next, widestSpacing))
    // The editor expects millimetres, so the points are converted back.
    textEditorOf(services)?.zyl_setTextProperty('letterSpacing', points * millimetresPerPoint)
  }
  return (
    <Page title={text('textAdditional')}>
      <Rows>
        {rows.map(([name, title, isOn = false]) => (
          <SwitchRow
            key={name}
            title={text(title)}
            isOn={isOn}
            onChange={next => textEditorOf(services)?.zyl_setTextProperty(name, next)}
          />
        ))}
      </Rows>
      <Rows>
        <StepperRow
          title={text('textLetterSpacing')}
          value={letterSpacing === undefined ? undefined : `${numberText(spacing)} pt`}
          onStep={stepSpacing}
        />
      </Rows>
    </Page>
  )
})
