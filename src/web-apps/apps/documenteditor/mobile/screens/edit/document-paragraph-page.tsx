/*
 * Extends the shared paragraph page with settings for documents: style and background above it,
 * page break and spacing switches below it. Displayed values come from the observed selection
 * format, and changes go to the editor, which is looked up again for each one. The style page asks
 * the editor for a short list of styles first and for the longer one on demand, and draws each
 * name in an approximation of its own format.
 */
import { observer } from 'mobx-react-lite'
import { useMemo, useState } from 'react'
import type { ParagraphProperty } from '../../../../../../engine/word/blocks/paragraph-properties'
import type { ListedStyle } from '../../../../../../engine/word/editor/selection-format'
import type { CParagraphProps } from '../../../../../../engine/word/text/props/paragraph-props'
import { useServices } from '../../../../common/mobile/services/services-context'
import { Page, usePages } from '../../../../common/mobile/ui/pages'
import { Row, Rows, SwitchRow } from '../../../../common/mobile/ui/rows'
import { LongList } from '../../../../common/mobile/ui/long-list'
import { ColorPage } from '../../../../common/mobile/view/colors/color-page'
import { paletteColor, textColor } from '../../../../common/mobile/view/text/colors'
import { ParagraphPage } from '../../../../common/mobile/view/text/paragraph-pages'
import { storeSelectionFormat } from '../../../../common/mobile/view/text/selection-format'
import { wordEditorOf } from '../../controller/word-document'

/**
 * The key is the property name that is sent to the editor, and the tuple holds the title and the
 * field that is read back. The two names differ in case, so they can't be exchanged. The order
 * here is the order of the switches.
 */
const paragraphSwitches = {
  pageBreakBefore: ['textPageBreakBefore', 'PageBreakBefore'],
  keepLines: ['textKeepLines', 'KeepLines'],
  keepNext: ['textKeepNext', 'KeepNext'],
  widowControl: ['textWidowControl', 'WidowControl'],
  contextualSpacing: ['textContextualSpacing', 'ContextualSpacing'],
} as const satisfies Partial<Record<ParagraphProperty, readonly [title: string, field: keyof CParagraphProps]>>

export const DocumentParagraphPage = () => <ParagraphPage before={<LookRows />} after={<PageBreakRows />} />

const LookRows = observer(function LookRows() {
  const services = useServices()
  const pages = usePages()
  const { styleName } = storeSelectionFormat.format ?? {}
  const text = (name: string) => services.translation.t(`Edit.${name}`)
  // `getColor` is a function that reads the store when it is called, so the colour page isn't tied
  // to the background at the time of opening. A missing background is passed on with the fallback
  // `transparent`.
  const chooseBackground = () =>
    pages.open(
      <ColorPage
        hasNone
        title={text('textBackground')}
        getColor={() => paletteColor(storeSelectionFormat.format?.background, 'transparent')}
        onChange={color => wordEditorOf(services)?.zyl_setParagraphProperty('background', textColor(color))}
      />,
    )
  return (
    <Rows>
      <Row
        title={text('textStyle')}
        value={styleName && styleCaption(styleName)}
        opensPage
        onClick={() => pages.open(<StylePage />)}
      />
      <Row title={text('textBackground')} opensPage onClick={chooseBackground} />
    </Rows>
  )
})

/** Switches for page breaks and for the space between paragraphs of the same style. */
const PageBreakRows = observer(function PageBreakRows() {
  const services = useServices()
  const { paragraph } = storeSelectionFormat.format ?? {}
  // `Object.entries` widens the keys to strings. The cast restores the exact names, which the
  // editor call and the field access need.
  const switches = Object.entries(paragraphSwitches) as [
    keyof typeof paragraphSwitches,
    (typeof paragraphSwitches)[keyof typeof paragraphSwitches],
  ][]
  // A value that is missing, for instance without a selected paragraph, shows as switched off.
  return (
    <Rows>
      {switches.map(([name, [title, field]]) => (
        <SwitchRow
          key={name}
          title={services.translation.t(`Edit.${title}`)}
          isOn={paragraph?.[field] ?? false}
          onChange={isOn => wordEditorOf(services)?.zyl_setParagraphProperty(name, isOn)}
        />
      ))}
    </Rows>
  )
})

/** Returns a style name with an upper-case first letter. Built-in styles have lower-case names. */
const styleCaption = (name: string) => name.charAt(0).toLocaleUpperCase() + name.slice(1)

/** Page with the usual paragraph styles, each in its own appearance. The other styles are shown on demand. */
const StylePage = observer(function StylePage() {
  const services = useServices()
  // Goes from true to false only. The short list returns when the page is opened anew.
  const [isShort, setIsShort] = useState(true)
  // Fetched again only when the services or the length of the list change, not in each render.
  // Without an editor the list is empty.
  const styles = useMemo(() => wordEditorOf(services)?.zyl_getParagraphStyles(isShort) ?? [], [services, isShort])
  const text = (name: string) => services.translation.t(`Edit.${name}`)
  const { styleName } = storeSelectionFormat.format ?? {}
  // Only captions get the upper-case letter. A style named `heading 1` is shown as `Heading 1`,
  // but is compared and applied under its original name.
  return (
    <Page title={text('textStyle')}>
      <LongList
        // The new key mounts the list again, so that it opens at the current style.
        key={String(isShort)}
        items={styles.map(style => ({ caption: styleCaption(style.name), value: style }))}
        current={styles.find(({ name }) => name === styleName)}
        draw={style => <StyleName style={style} />}
        onChoose={({ name }) => wordEditorOf(services)?.zyl_setParagraphStyle(name)}
      />
      {isShort && (
        <Rows>
          <Row title={text('textMoreStyles')} onClick={() => setIsShort(false)} />
        </Rows>
      )}
    </Page>
  )
})

// Limits for the font size of a listed style, in layout pixels, because all rows have the same height
const smallestName = 12
const largestName = 24

const StyleName = observer(function StyleName({ style }: { readonly style: ListedStyle }) {
  // The default size still passes through the scaling below, so a style without a size is drawn at
  // 12 * 1.2 = 14.4 pixels.
  const { name, fontName, fontSize = smallestName, isBold, isItalic, color } = style
  // The system theme takes precedence, and the chosen theme counts only if there is none.
  const { systemColorTheme, colorTheme } = useServices().stores.storeThemes
  // Colours in documents are made for white paper, so the dark theme doesn't use them.
  const isDark = (systemColorTheme ?? colorTheme)?.type === 'dark'
  // The size is scaled first and then limited: 8 becomes 9.6 and is raised to 12, 11 becomes 13.2,
  // and 26 becomes 31.2 and is cut to 24. Quoting the font name keeps names with spaces or digits
  // valid in CSS. The colour components are joined with commas, so 255, 0, 0 becomes
  // `rgb(255,0,0)`.
  return (
    <span
      style={{
        fontFamily: fontName && JSON.stringify(fontName),
        fontSize: Math.max(smallestName, Math.min(fontSize * 1.2, largestName)),
        fontWeight: isBold ? 700 : 400,
        fontStyle: isItalic ? 'italic' : 'normal',
        ...(color && !isDark && { color: `rgb(${color.join()})` }),
      }}
    >
      {styleCaption(name)}
    </span>
  )
})
