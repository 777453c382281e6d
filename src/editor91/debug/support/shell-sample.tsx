/**
 * Sample application of the shell, with content in every place that an application can fill. Developers and the page
 * tests use it.
 */

import { makeAutoObservable } from 'mobx'
import { observer } from 'mobx-react-lite'
import { startFrame } from '../../../web-apps/apps/common/mobile/boot/start-frame'
import { MainController } from '../../../web-apps/apps/common/mobile/main/main-controller'
import type { Application } from '../../../web-apps/apps/common/mobile/main/start-application'
import { useServices } from '../../../web-apps/apps/common/mobile/services/services-context'
import { Page, Pages, TabbedPage, usePages } from '../../../web-apps/apps/common/mobile/ui/pages'
import { OptionList, Row, Rows, SwitchRow } from '../../../web-apps/apps/common/mobile/ui/rows'
import type { ColorValue } from '../../../web-apps/apps/common/mobile/utils/theme-color'
import { ColorPalettes } from '../../../web-apps/apps/common/mobile/view/colors/color-palettes'
import { CustomColorPicker } from '../../../web-apps/apps/common/mobile/view/colors/custom-color-picker'
import { HighlightColorPalette } from '../../../web-apps/apps/common/mobile/view/colors/highlight-color-palette'
import { ContextMenu } from '../../../web-apps/apps/common/mobile/view/context-menu'
import type { SearchController } from '../../../web-apps/apps/common/mobile/view/search-bar'
import { TextSearchBar, TextSearchOptions } from '../../../web-apps/apps/common/mobile/view/text-search'
import { EditorUiHooks } from '../../../web-apps/apps/documenteditor/mobile/controller/toolbar-hooks'

/** Commands that the screens have requested, in their order. The page tests read them. */
const requests: string[] = []
// The window gets the same array that the screens push to. It must be changed in place, as a new
// array would not be seen there.
Object.assign(window, { requests })

/**
 * Observable state of the imagined text that the format and color screens read and change.
 */
class SampleText {
  color: ColorValue = undefined
  font = 'Arimo'
  isBold = false

  constructor() {
    makeAutoObservable(this)
  }

  /**
   * Without an effect, the color is stored as a plain string, otherwise as an object whose effect
   * value falls back to the effect ID. `changeColor('4f81bd')` records "color 4f81bd", with the
   * space at the end trimmed; an effect ID of 3 records "color 4f81bd 3". The effect value is not
   * recorded.
   */
  changeColor(color: string, effectId?: number, effectValue = effectId): void {
    requests.push(`color ${color} ${effectId ?? ''}`.trim())
    this.color = effectId === undefined ? color : { color, effectId, effectValue: effectValue ?? effectId }
  }

  /**
   * Unlike a color, a font is not recorded in `requests`; it shows in the rows of the screens.
   */
  changeFont(font: string): void {
    this.font = font
  }

  changeIsBold(flag: boolean): void {
    this.isBold = flag
  }
}

/**
 * All screens share this object, so a font chosen on its own page also appears in the row that
 * opened that page.
 */
const sample = new SampleText()

const Format = observer(function Format() {
  const pages = usePages()
  return (
    <Rows>
      <Row title="Font" value={sample.font} opensPage onClick={() => pages.open(<Fonts />)} />
      <Row title="Highlight" opensPage onClick={() => pages.open(<Highlight />)} />
      <SwitchRow title="Bold" isOn={sample.isBold} onChange={flag => sample.changeIsBold(flag)} />
    </Rows>
  )
})

const fonts = ['Arimo', 'Carlito', 'Tinos'].map(font => ({ value: font, displayValue: font }))

const Fonts = observer(function Fonts() {
  return (
    <Page title="Font">
      <OptionList options={fonts} value={sample.font} onChange={font => sample.changeFont(font)} />
    </Page>
  )
})

/**
 * The palette passes just a color here, so the choice is stored as a plain string.
 */
const Highlight = observer(function Highlight() {
  return (
    <Page title="Highlight">
      <HighlightColorPalette current={sample.color} onChange={color => sample.changeColor(color)} />
    </Page>
  )
})

/**
 * The palettes can pass an effect after the color. The spread hands all their arguments to
 * `changeColor`.
 */
const Colors = observer(function Colors() {
  const pages = usePages()
  return (
    <>
      <ColorPalettes current={sample.color} onChange={(...color) => sample.changeColor(...color)} />
      <Rows>
        <Row title="Custom color" opensPage onClick={() => pages.open(<CustomColor />)} />
      </Rows>
    </>
  )
})

const CustomColor = observer(function CustomColor() {
  const pages = usePages()
  return (
    <Page title="Custom color">
      <CustomColorPicker
        currentColor="4f81bd"
        onAddNewColor={(_colors, color) => {
          // The color is applied before the page closes. The list of colors, the first argument,
          // is not used.
          sample.changeColor(color)
          pages.back()
        }}
      />
    </Page>
  )
})

const tabs = [
  { id: 'edit-color', caption: 'Color', content: <Colors /> },
  { id: 'edit-text', caption: 'Text', content: <Format /> },
]
const EditPages = () => (
  <Pages section="Edit">
    <TabbedPage tabs={tabs} />
  </Pages>
)

/**
 * A press on the row inserts nothing; it adds "table" to `requests`.
 */
const AddPages = () => (
  <Pages section="Add">
    <Page title="Insert">
      <Rows>
        <Row title="Table" icon="insert" onClick={() => requests.push('table')} />
      </Rows>
    </Page>
  </Pages>
)

/**
 * The theme comes from the services of the shell, not from the sample state. Until a color theme
 * is set, the list marks `system`.
 */
const SettingsPages = observer(function SettingsPages() {
  const { theme, stores } = useServices()
  const { themes, colorTheme } = stores.storeThemes
  return (
    <Pages section="Settings">
      <Page title="Settings">
        <OptionList
          title="Theme"
          options={[themes.light, themes.dark, themes.system].map(({ type, text }) => ({
            value: type,
            displayValue: text,
          }))}
          value={colorTheme?.type ?? 'system'}
          onChange={type => theme.changeTheme(type)}
        />
      </Page>
    </Pages>
  )
})

/**
 * Search controller that looks through no text. It records what the search bar asks for and gives
 * a fixed answer, so the bar can be used without a document.
 */
class RecordingSearch implements SearchController {
  numberSearchResults: number | null = null

  constructor() {
    makeAutoObservable(this)
  }

  setNumberSearchResults(count: number | null): void {
    this.numberSearchResults = count
  }

  onchangeSearchQuery(): void {}

  onSearchQuery(parameters: object): boolean {
    requests.push(`search ${JSON.stringify(parameters)}`)
    // Each search reports 3 results, whatever the query. The setter is a MobX action, so observers
    // of the count are updated.
    this.setNumberSearchResults(3)
    return true
  }

  onReplaceQuery(parameters: object): void {
    requests.push(`replace ${JSON.stringify(parameters)}`)
  }

  onReplaceAllQuery(parameters: object): void {
    requests.push(`replace all ${JSON.stringify(parameters)}`)
  }

  /**
   * Null is also the value before the first search, so the next search starts from the same state.
   */
  end(): void {
    this.setNumberSearchResults(null)
  }
}

/**
 * The controller and the options live outside the component, so they keep their state when the bar
 * is removed and shown again.
 */
const search = new RecordingSearch()
const searchOptions = new TextSearchOptions()
const SampleSearchBar = () => <TextSearchBar controller={search} options={searchOptions} />

const menuCommands = {
  initMenuItems: () => [
    { caption: 'Copy', event: 'copy' },
    { caption: 'More', event: 'showActionSheet' },
  ],
  // The tags are part of the caption, as in the user name below, so the page shows whether the
  // menu treats them as text or as markup.
  initExtraItems: () => [{ caption: '<b>Delete</b>', event: 'delete' }],
  // Choosing Copy records "menu copy".
  onMenuItemClick: (event: string) => void requests.push(`menu ${event}`),
  isUserVisible: () => true,
  getUserName: (id: string) => `<b>${id}</b>`,
}

/**
 * Connects the sample screens to the shell and supplies a real word editor with an empty document.
 */
const application: Application = {
  async loadEngine() {
    // The four modules load at the same time, and only when the engine is asked for. The last two
    // are imported for their side effects and must be loaded before an editor is created, so their
    // results are awaited but not used.
    const [{ WordEditor }, { WordEditorPage }] = await Promise.all([
      import('../../../engine/word/editor/word-editor'),
      import('../../../engine/word/view/word-editor-page'),
      import('../../../engine/word/editor/registrations'),
      import('../../../engine/word/view/view-commands'),
    ])
    // The shell calls this with the area for the editor. The page is built for its effect on the
    // area and for its text input, which is published on the window.
    return area => {
      const editor = new WordEditor()
      const { textInput } = new WordEditorPage(editor, area, { waitsForDocument: true })
      Object.assign(window, { ZylCommon: { g_inputContext: textInput } })
      return editor
    }
  },
  content: {
    hooks: EditorUiHooks,
    panels: { edit: async () => EditPages, add: async () => AddPages, settings: async () => SettingsPages },
    SearchBar: SampleSearchBar,
    controllers: <ContextMenu commands={menuCommands} />,
  },
  Controller: MainController,
}

// Starts the shell for the word editor. The application is passed through an async function, so
// the shell receives it as a promise.
void startFrame('word', async () => ({ application }))
