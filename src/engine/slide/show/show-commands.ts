import { registerCommands, type CommandMethods } from '../../common/editor/command-table'
import type { PlayRequest } from '../../common/drawing/objects/media-playback'
import { PresentationEditor } from '../editor/presentation-editor'
import { loadShow } from './show-code'
import { ShowPlace } from './show-place'
import type { SlideShowPlayer } from './slide-show-player'

declare module '../../common/editor/event-registry' {
  interface EngineEvents {
    /** A slide show has begun or ended. */
    zyl_onShowChanged: [isShown: boolean]
    /** The place of the slide that is shown now; the number of all slides for the black screen behind them. */
    zyl_onDemonstrationSlideChanged: [index: number]
    /** A film or a sound was pressed in a show. */
    zyl_onMediaPlay: [request: PlayRequest]
    /** In a show, the drawing of a film or a sound is seen elsewhere than before: the phone was turned. */
    zyl_onMediaMove: [drawingId: string, place: PlayRequest['FrameRect']]
  }
}

/** Where the shows that run are shown. */
const places = new WeakMap<PresentationEditor, ShowPlace>()

interface ShowOptions {
  /** Missing: from the current slide on. */
  readonly index?: number | undefined
  /** Puts something on the place before slides are shown there. */
  readonly prepare?: (place: ShowPlace) => unknown
}

/** Undefined where there is nothing to show, or the show has ended before it could begin. */
export async function runSlideShow(
  editor: PresentationEditor,
  { index, prepare }: ShowOptions = {},
): Promise<SlideShowPlayer | undefined> {
  const { page, presentation } = editor
  const slide = presentation.slides[index ?? presentation.currentSlide?.index ?? 0]
  if (!page || !slide || places.get(editor)?.isOpen) return undefined
  editor.input.endComposition()
  const place = new ShowPlace(document, () => {
    page.cover = undefined
    editor.raise('zyl_onShowChanged', false)
  })
  places.set(editor, place)
  editor.raise('zyl_onShowChanged', true)
  try {
    prepare?.(place)
    const { SlideShowPlayer } = await loadShow()
    if (!place.isOpen) return undefined
    const player = new SlideShowPlayer(page, place)
    page.cover = player
    player.showWanted(slide)
    return player
  } catch (cause) {
    place.close()
    throw cause
  }
}

const commands = {
  /** To be called inside the user's tap, or it does not get the whole screen. Without an index, from the current slide on. */
  async zyl_startShow(editor: PresentationEditor, index?: number): Promise<void> {
    await runSlideShow(editor, { index })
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
