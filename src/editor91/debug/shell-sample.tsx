/** The shell with something in every place that an application can fill, for looking at it and for its page tests. */

import { Block, Button, Navbar, Page } from 'framework7-react'
import { makeAutoObservable } from 'mobx'
import { observer } from 'mobx-react-lite'
import { editorSkin } from '../../engine/common/graphics/editor-skin'
import { startFrame } from '../../web-apps/apps/common/mobile/boot/start-frame'
import { MainController } from '../../web-apps/apps/common/mobile/main/main-controller'
import { useServices } from '../../web-apps/apps/common/mobile/main/services-context'
import { type Application, startApplication } from '../../web-apps/apps/common/mobile/main/start-application'
import type { ThemeKey } from '../../web-apps/apps/common/mobile/stores/themes-store'
import type { ColorValue } from '../../web-apps/apps/common/mobile/utils/theme-color'
import { ColorPalettes } from '../../web-apps/apps/common/mobile/view/colors/color-palettes'
import { CustomColorPicker } from '../../web-apps/apps/common/mobile/view/colors/custom-color-picker'
import { HighlightColorPalette } from '../../web-apps/apps/common/mobile/view/colors/highlight-color-palette'
import { ContextMenu } from '../../web-apps/apps/common/mobile/view/context-menu'
import type { SearchController } from '../../web-apps/apps/common/mobile/view/search-bar'
import { SearchReplaceState } from '../../web-apps/apps/common/mobile/view/search-state'
import {
  DocumentSearchBar,
  DocumentSearchOptions,
} from '../../web-apps/apps/documenteditor/mobile/controller/document-search-bar'

/** What the screens have asked for, in the order in which they did. */
const requests: string[] = []
// For the page tests.
Object.assign(window, { requests, editorSkin })

/**
 * Holds the colour picked last. Both colour screens read this one object, so a choice in one also
 * appears in the other.
 */
class ChosenColor {
  /**
   * The explicit initial value makes this an own property, which makeAutoObservable needs in order
   * to observe it.
   */
  value: ColorValue = undefined

  constructor() {
    makeAutoObservable(this)
  }

  /**
   * Records the choice and stores it in one of two forms. A plain "ff0000" is logged as "color
   * ff0000", with the trailing space trimmed, and stored as a string. "4f81bd" with effect 5 is
   * logged as "color 4f81bd 5" and stored as an object whose effectValue is 5 too, unless another
   * one is passed.
   */
  choose(color: string, effectId?: number, effectValue = effectId): void {
    requests.push(`color ${color} ${effectId ?? ''}`.trim())
    this.value = effectId === undefined ? color : { color, effectId, effectValue: effectValue ?? effectId }
  }
}

const chosen = new ChosenColor()

/**
 * Wrapped in observer so that the marked colour follows chosen.value. The palettes hand over
 * colour and effect as separate arguments, while the custom picker gives only a colour.
 */
const Colors = observer(function Colors() {
  return (
    <Page>
      <Navbar title="Colors" />
      <ColorPalettes current={chosen.value} onChange={(...color) => chosen.choose(...color)} />
      <CustomColorPicker currentColor="4f81bd" onAddNewColor={(_colors, color) => chosen.choose(color)} />
    </Page>
  )
})

/**
 * Passes on just the colour, so a highlight is stored as a plain string.
 */
const Highlight = observer(function Highlight() {
  return (
    <Page>
      <Navbar title="Highlight" />
      <HighlightColorPalette current={chosen.value} onChange={color => chosen.choose(color)} />
    </Page>
  )
})

/**
 * The button texts come from the theme store, and a click goes to the theme service, which makes
 * the change.
 */
const Themes = observer(function Themes() {
  const { theme, stores } = useServices()
  const keys: ThemeKey[] = ['light', 'dark', 'system']
  return (
    <Page>
      <Navbar title="Theme" />
      <Block>
        {keys.map(key => (
          <Button key={key} onClick={() => theme.changeTheme(key)}>
            {stores.storeThemes.themes[key].text}
          </Button>
        ))}
      </Block>
    </Page>
  )
})

/**
 * Stands in for a real search: it writes down each request and looks through no text.
 */
class RecordingSearch implements SearchController {
  readonly state = new SearchReplaceState()
  numberSearchResults: number | null = null

  constructor() {
    // The state is left out of the observation of this object, since it is an object of its own;
    // only the number of results is tracked.
    makeAutoObservable(this, { state: false })
  }

  setNumberSearchResults(count: number | null): void {
    this.numberSearchResults = count
  }

  /**
   * Empty because typing alone isn't recorded; a request appears only when a search is started.
   */
  onchangeSearchQuery(): void {}

  /**
   * Reports 3 results for every query and returns true, so the bar behaves as after a successful
   * search. The parameters are logged as JSON, which lets a test compare them as text.
   */
  onSearchQuery(parameters: object): boolean {
    requests.push(`search ${JSON.stringify(parameters)}`)
    this.setNumberSearchResults(3)
    return true
  }

  onReplaceQuery(parameters: object): void {
    requests.push(`replace ${JSON.stringify(parameters)}`)
  }

  onReplaceAllQuery(parameters: object): void {
    requests.push(`replace all ${JSON.stringify(parameters)}`)
  }
}

/**
 * Created once outside the component, so the query and the options outlast a closed search bar.
 */
const search = new RecordingSearch()
const searchOptions = new DocumentSearchOptions()
const SampleSearchBar = () => <DocumentSearchBar controller={search} options={searchOptions} />

/**
 * Answers for the context menu. A clicked item is only logged by its event, for example as "menu
 * copy", and nothing in the document changes.
 */
const menuCommands = {
  initMenuItems: () => [
    { caption: 'Copy', event: 'copy' },
    { caption: 'More', event: 'showActionSheet' },
  ],
  initExtraItems: () => [{ caption: '<b>Delete</b>', event: 'delete' }],
  // The void operator drops the new array length that push returns.
  onMenuItemClick: (event: string) => void requests.push(`menu ${event}`),
  isUserVisible: () => true,
  getUserName: (id: string) => `User ${id}`,
}

/**
 * Used for the content of the shell and for the controller alike, so both work with the same
 * section names.
 */
const sections = { main: 'Main', toolbar: 'Toolbar', edit: 'Edit' }

const application: Application = {
  editorType: 'de',
  content: {
    sections,
    buttonTexts: { edit: 'Add.textFormat', add: 'Add.textInsert' },
    panels: { edit: Colors, add: Highlight, settings: Themes },
    SearchBar: SampleSearchBar,
    controllers: <ContextMenu commands={menuCommands} />,
  },
  async createEditor(area) {
    // Imported only when the editor is created, which keeps the module out of the initial load.
    const { LinesEditor } = await import('../../engine/common/editor/text-lines/lines-editor')
    return new LinesEditor('word', area)
  },
  createController(editor, services) {
    // The controller takes the editor before any document is opened, so it can follow the opening
    // from the start.
    const controller = new MainController(editor, services, sections)
    services.stores.storeAppOptions.setConfigOptions({
      canRename: true,
      customization: { goback: { url: 'https://example.com' } },
    })
    services.stores.storeDocumentInfo.setDataDoc({ title: '<i>Plan</i>.docx', fileType: 'docx' })
    // The bytes come last, when options and document title are already in the stores for whatever
    // the opening triggers.
    editor.zyl_openDocumentBytes(new TextEncoder().encode('DOCY;v0;15;Touch the text.'))
    return controller
  },
}

// The frame receives a function that loads nothing more itself and starts the application as soon
// as it is given the frame. The returned promise is deliberately not awaited.
void startFrame('word', async () => frame => startApplication(frame, application))
