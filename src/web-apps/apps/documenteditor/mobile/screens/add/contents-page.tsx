/*
 * Offers two looks for a table of contents and inserts the chosen one. Each preset changes a
 * settings object that comes from the engine or is newly made, and the engine then receives that
 * object. The pictures are drawn by the engine into elements found by the presets' ids.
 */
import { CTableOfContentsPr } from '../../../../../../engine/word/document/fields/contents-settings'
import type { WordEditor } from '../../../../../../engine/word/editor/word-editor'
import { TabLeader } from '../../../../../../engine/word/text/props/tab-stops'
import { c_oZylTOCStylesType } from '../../../../../../engine/word/text/styles/contents-styles'
import { useServices } from '../../../../common/mobile/services/services-context'
import { Page } from '../../../../common/mobile/ui/pages'
import { wordEditorOf } from '../../controller/word-document'
import { ContentsLooks } from '../contents-looks'

interface ContentsPreset {
  /** Id of the element with the picture. */
  readonly id: string
  readonly title: string
  /**
   * Changes the given settings in place and returns nothing.
   */
  readonly apply: (settings: CTableOfContentsPr) => void
}

const presets: readonly ContentsPreset[] = [
  {
    id: 'toc1',
    title: 'textWithPageNumbers',
    apply(settings) {
      settings.put_Hyperlink(true)
      settings.put_ShowPageNumbers(true)
      settings.put_RightAlignTab(true)
      settings.put_TabLeader(TabLeader.Dot)
    },
  },
  {
    id: 'toc2',
    title: 'textWithBlueLinks',
    // Without page numbers there is nothing to lead to, so the leader is None. The right alignment
    // isn't set here and keeps the value that the settings came with.
    apply(settings) {
      settings.put_Hyperlink(true)
      settings.put_ShowPageNumbers(false)
      settings.put_TabLeader(TabLeader.None)
      settings.put_StylesType(c_oZylTOCStylesType.Web)
    },
  },
]

function insertContents(editor: WordEditor | undefined, { apply }: ContentsPreset): void {
  // Starting from the engine's settings keeps whatever the preset doesn't touch.
  const settings = editor?.zyl_GetTableOfContentsPr() ?? new CTableOfContentsPr()
  apply(settings)
  editor?.zyl_AddTableOfContents(null, settings)
}

/**
 * Page with two styles for a table of contents. If the document already has a table of contents, that one gets the
 * chosen style.
 */
export function ContentsPage() {
  const services = useServices()
  const { translation, mainPanels } = services
  const looks = presets.map(preset => ({
    id: preset.id,
    title: translation.t(`Add.${preset.title}`),
    onChoose() {
      mainPanels.closeOptions('add')
      insertContents(wordEditorOf(services), preset)
    },
  }))
  // The two ids given to the engine must match those in presets, or the pictures have no element
  // to go to.
  return (
    <Page title={translation.t('Add.textTableContents')}>
      <ContentsLooks looks={looks} draw={(editor, width) => editor.zyl_getButtonsTOC('toc1', 'toc2', width)} />
    </Page>
  )
}
