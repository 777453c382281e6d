/*
 * Shows and changes the table of contents around the cursor. The main page and its two subpages
 * take what they display from the observed selection format through `useContents`, and send
 * changes back through its `change` function. That function fetches fresh settings from the
 * editor, lets the caller alter them and hands them back to the engine. Updating and removing the
 * table bypass the settings and call the editor directly.
 */
import { observer } from 'mobx-react-lite'
import type { CTableOfContentsPr } from '../../../../../../engine/word/document/fields/contents-settings'
import { TabLeader } from '../../../../../../engine/word/text/props/tab-stops'
import { c_oZylTOCStylesType } from '../../../../../../engine/word/text/styles/contents-styles'
import { useServices } from '../../../../common/mobile/services/services-context'
import { Page, usePages } from '../../../../common/mobile/ui/pages'
import { OptionList, Row, Rows, SwitchRow } from '../../../../common/mobile/ui/rows'
import { wordEditorOf } from '../../controller/word-document'
import { storeSelectionFormat } from '../../../../common/mobile/view/text/selection-format'
import { ContentsLooks } from '../contents-looks'
import { CountRow } from '../../../../common/mobile/view/text/number-rows'

const { Dot, Hyphen, Underscore, None } = TabLeader

const leaders = [
  { value: None, text: 'textNone' },
  { value: Dot, text: 'textDots' },
  { value: Hyphen, text: 'textHyphens' },
  { value: Underscore, text: 'textLineLeader' },
] as const

/**
 * The order matters: the position of a look determines the id of its picture element, and the
 * engine gets only the list of ids. Both are derived from this list, so they stay in step when it
 * is edited.
 */
const looks = [
  { value: c_oZylTOCStylesType.Plain, text: 'textPlain' },
  { value: c_oZylTOCStylesType.Italic, text: 'textItalic' },
  { value: c_oZylTOCStylesType.Centred, text: 'textCentered' },
  { value: c_oZylTOCStylesType.Bold, text: 'textBold' },
  { value: c_oZylTOCStylesType.Web, text: 'textWeb' },
] as const

const lastLevel = 9

/**
 * Returns the range of heading levels that are listed. `least` is the smallest allowed value of `last`. It is 0 if the
 * table of contents lists other styles, because then it can do without headings.
 */
export function headingLevels({ outlineStart, outlineEnd, styles }: CTableOfContentsPr) {
  // A start below 1 is raised to 1. For example, start 0 and end 0 without other styles give first
  // 1, least 1 and last 1, while with other styles least and last are 0. Start 2 and end 4 without
  // other styles give first 2, least 2 and last 4.
  const first = Math.max(1, outlineStart)
  const least = styles.length > 0 ? 0 : first
  return { first, last: Math.max(least, outlineEnd), least }
}

/** Returns the settings of the table of contents around the cursor, and a function that changes them. */
function useContents() {
  const services = useServices()
  const { contents } = storeSelectionFormat.format ?? {}
  // Works on a record fetched from the editor instead of the one in the store, so `step` can
  // modify it freely without touching what the pages are displaying.
  const change = (step: (settings: CTableOfContentsPr) => void) => {
    const editor = wordEditorOf(services)
    // The engine returns a new record in every call.
    const { settings } = editor?.zyl_getSelectionFormat().contents ?? {}
    // Without an editor, or once the cursor has left the table of contents, the change is dropped.
    if (!settings) return
    step(settings)
    // `step` only alters the record. This call is what passes the result to the document.
    editor?.zyl_changeTableOfContents(settings)
  }
  const text = (name: string) => services.translation.t(`Edit.${name}`)
  return { contents, change, text, services }
}

export const ContentsTablePage = observer(function ContentsTablePage() {
  const { contents, change, text, services } = useContents()
  const pages = usePages()
  // The page is empty while the cursor isn't in a table of contents. The return has to stay below
  // the hooks, which must run in the same order in every render.
  if (!contents) return null
  const { hyperlink, showPageNumbers, rightAlignTab, tabLeader } = contents.settings
  // When the number of levels changes, `first` is sent back with the new end, so only the end
  // moves. If 0 levels are chosen with a first level of 1, the range sent is 1 to 0.
  const { first, last, least } = headingLevels(contents.settings)
  const update = (isOfPagesOnly: boolean) => wordEditorOf(services)?.zyl_updateTableOfContents(isOfPagesOnly)
  // Closes the edit panel before the table goes, as its settings no longer apply to anything
  // afterwards.
  const remove = () => {
    services.mainPanels.closeOptions('edit')
    wordEditorOf(services)?.zyl_removeTableOfContents()
  }
  // A look or leader that isn't in the lists gives undefined, and its row then appears without a
  // value.
  const look = looks.find(({ value }) => value === contents.look)
  const leader = leaders.find(({ value }) => value === tabLeader)
  return (
    <>
      <Rows>
        <Row title={text('textUpdateAll')} onClick={() => update(false)} />
        <Row title={text('textUpdatePageNumbers')} onClick={() => update(true)} />
      </Rows>
      <Rows>
        <Row
          title={text('textStyle')}
          value={look && text(look.text)}
          opensPage
          onClick={() => pages.open(<ContentsStylePage />)}
        />
        {/* The leader connects the entries with page numbers on the right. */}
        {showPageNumbers && rightAlignTab && (
          <Row
            title={text('textLeader')}
            value={leader && text(leader.text)}
            opensPage
            onClick={() => pages.open(<ContentsLeaderPage />)}
          />
        )}
        <CountRow
          title={text('textLevels')}
          count={last}
          least={least}
          most={lastLevel}
          onChange={end => change(settings => settings.put_OutlineRange(first, end))}
        />
        <SwitchRow
          title={text('textLinks')}
          isOn={hyperlink}
          onChange={isOn => change(settings => settings.put_Hyperlink(isOn))}
        />
        <SwitchRow
          title={text('textPageNumbers')}
          isOn={showPageNumbers}
          onChange={isOn => change(settings => settings.put_ShowPageNumbers(isOn))}
        />
        {showPageNumbers && (
          <SwitchRow
            title={text('textRightAlignNumbers')}
            isOn={rightAlignTab}
            onChange={isOn => change(settings => settings.put_RightAlignTab(isOn))}
          />
        )}
      </Rows>
      <Rows>
        <Row title={text('textRemoveContents')} onClick={remove} />
      </Rows>
    </>
  )
})

/**
 * Used for the buttons as well as for the ids given to the engine. Both must agree, or the
 * pictures would have no element to be drawn in.
 */
const pictureId = (index: number) => `image-toc-style${index}`

/**
 * Stays open if the cursor leaves the table of contents. No look is marked then, and a choice has
 * no effect because `change` finds no settings.
 */
const ContentsStylePage = observer(function ContentsStylePage() {
  const { contents, change, text } = useContents()
  return (
    <Page title={text('textStyle')}>
      <ContentsLooks
        looks={looks.map(({ value, text: name }, index) => ({
          id: pictureId(index),
          title: text(name),
          isChosen: contents?.look === value,
          onChoose: () => change(settings => settings.put_StylesType(value)),
        }))}
        draw={(editor, width) => {
          const ids = looks.map((_, index) => pictureId(index))
          editor.zyl_getStylesImagesTOC(ids, width)
        }}
      />
    </Page>
  )
})

/**
 * The value can be undefined when there are no settings, hence the wider type of the list. The
 * handler compares with undefined instead of testing for truth, so a leader with the value 0 would
 * not be lost.
 */
const ContentsLeaderPage = observer(function ContentsLeaderPage() {
  const { contents, change, text } = useContents()
  return (
    <Page title={text('textLeader')}>
      <OptionList<TabLeader | undefined>
        options={leaders.map(({ value, text: name }) => ({ value, displayValue: text(name) }))}
        value={contents?.settings.tabLeader}
        onChange={leader => leader !== undefined && change(settings => settings.put_TabLeader(leader))}
      />
    </Page>
  )
})
