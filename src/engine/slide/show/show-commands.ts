import { registerCommands, type CommandMethods } from '../../common/editor/command-table'
import type { PlayRequest } from '../../common/drawing/objects/media-playback'
import { PresentationEditor } from '../editor/presentation-editor'
import { loadShow } from './show-code'
import { ShowPlace } from './show-place'
import type { SlideShowPlayer } from './slide-show-player'

declare module '../../common/editor/event-registry' {
  interface EngineEvents {
    /** Raised when a slide show has begun or ended. */
    zyl_onShowChanged: [isShown: boolean]
    /** Raised when another slide is shown. `index` is the number of slides for the black screen after the last one. */
    zyl_onDemonstrationSlideChanged: [index: number]
    /**
     * Raised when a show plays a video or sound from its start time. With `isToggle`, one that is playing pauses
     * instead, and a paused one goes on.
     */
    zyl_onMediaPlay: [request: PlayRequest, isToggle: boolean]
    /**
     * Raised when the drawing of a video or sound has moved on the screen, for example because the phone was turned.
     */
    zyl_onMediaMove: [drawingId: string, place: PlayRequest['FrameRect']]
  }
}

/** Area of the latest show of each editor. */
const places = new WeakMap<PresentationEditor, ShowPlace>()

interface ShowOptions {
  /** Index of the first slide to show. If missing, the show begins with the current slide. */
  readonly index?: number | undefined
  /** Called before slides are shown, to add something to the area of the show. */
  readonly prepare?: (place: ShowPlace) => unknown
}

/**
 * Starts a slide show. Returns undefined if there is nothing to show, if a show is already running, or if it was closed
 * while loading.
 */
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
    page.textInput.focusForKeys()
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
    player.showRequested(slide)
    return player
  } catch (cause) {
    place.close()
    throw cause
  }
}

const commands = {
  /**
   * Starts a slide show at the slide with the given index, or at the current slide if `index` is missing.
   * Must be called inside the user's tap, or else the show doesn't get the full screen.
   */
  async zyl_startShow(editor: PresentationEditor, index?: number): Promise<void> {
    await runSlideShow(editor, { index })
  },

  zyl_endShow(editor: PresentationEditor): void {
    places.get(editor)?.close()
  },

  /** Plays the transition of the current slide, in the slide's place on the page. */
  async zyl_playTransition(editor: PresentationEditor): Promise<void> {
    const { previewTransition } = await loadShow()
    if (editor.page) previewTransition(editor.page)
  },
}

registerCommands(PresentationEditor, 'none', commands)
declare module '../editor/presentation-editor' {
  interface PresentationEditor extends CommandMethods<typeof commands> {}
}
