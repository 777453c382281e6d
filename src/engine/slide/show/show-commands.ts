import { registerCommands, type CommandMethods } from '../../common/editor/command-table'
import type { PlayRequest } from '../../common/drawing/objects/media-playback'
import { PresentationEditor } from '../editor/presentation-editor'
import { loadShow } from './show-code'
import { ShowPlace } from './show-place'

declare module '../../common/editor/event-registry' {
  interface EngineEvents {
    /** A slide show has begun or ended. */
    zyl_onShowChanged: [isShown: boolean]
    /** The place of the slide that is shown now; the number of all slides for the black screen behind them. */
    zyl_onDemonstrationSlideChanged: [index: number]
    /** A film or a sound was pressed in a show. */
    zyl_onMediaPlay: [request: PlayRequest]
  }
}

/** Where the shows that run are shown. */
const places = new WeakMap<PresentationEditor, ShowPlace>()

const commands = {
  /** To be called inside the user's tap, or it does not get the whole screen. Without an index, from the current slide on. */
  async zyl_startShow(editor: PresentationEditor, index?: number): Promise<void> {
    const { page, presentation } = editor
    const slide = presentation.slides[index ?? presentation.currentSlide?.index ?? 0]
    if (!page || !slide || places.get(editor)?.isOpen) return
    editor.input.endComposition()
    const place = new ShowPlace(document, () => {
      page.cover = undefined
      editor.raise('zyl_onShowChanged', false)
    })
    places.set(editor, place)
    editor.raise('zyl_onShowChanged', true)
    try {
      const { SlideShowPlayer } = await loadShow()
      if (!place.isOpen) return
      const player = new SlideShowPlayer(page, place)
      page.cover = player
      player.showWanted(slide)
    } catch (cause) {
      place.close()
      throw cause
    }
  },

  zyl_endShow(editor: PresentationEditor): void {
    places.get(editor)?.close()
  },

  /** Shows how the current slide comes, in its place on the page. */
  async zyl_playTransition(editor: PresentationEditor): Promise<void> {
    const { previewTransition } = await loadShow()
    if (editor.page) previewTransition(editor.page)
  },
}

registerCommands(PresentationEditor, 'none', commands)
declare module '../editor/presentation-editor' {
  interface PresentationEditor extends CommandMethods<typeof commands> {}
}
