/*
 * Wraps slides, layouts and masters for scripts. The shared base class counts, finds, adds and
 * removes, and the subclasses add copying, JSON and what is special to their kind. Methods first
 * check their arguments and return false or null if these are unusable, then change the model
 * inside `change`. Changes to whole pages go through `changePages`, which asks for page locks
 * first, and those that shift slide numbers also run inside `keepingLinks`.
 */
import { coEditing } from '../../common/base/co-editing/co-editing-manager'
import { emuPerMillimetre } from '../../common/base/constants/units'
import { createGuid } from '../../common/base/guid'
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { platform } from '../../common/base/platform'
import { groupSelection } from '../../common/drawing/control/commands/group-commands'
import { clearSelection, selectDrawing } from '../../common/drawing/control/selection/selection'
import { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { CShapeGroup } from '../../common/drawing/objects/shape/shape-group'
import { writeJson } from '../../common/json/write-json'
import { writeLayout, writeMaster, writeSlide } from '../../common/json/slides/pages'
import { ApiObject, indexIn, asNumber, registerApiClass, textOr, wrapObject } from '../../word/api/api-object'
import { ApiDrawing } from '../../word/api/drawing'
import { change, keepSelection } from '../../word/api/script-change'
import { Table } from '../../word/tables/table'
import { commentList, CSlideComment, CSlideCommentData } from '../model/comments/slide-comment'
import { removePage } from '../model/commands/slide-list'
import { MasterSlide } from '../model/master-slide'
import { presentationLists } from '../model/presentation'
import { Slide } from '../model/slide'
import { copyLayout, copyMaster, copySlide } from '../model/slide-copy'
import { checkPages } from '../model/page-locks'
import { drawingsOn } from '../model/slide-drawings'
import { SlideLayout } from '../model/slide-layout'
import { keepingLinks } from '../model/slide-links'
import { addDrawing, type SlidePage } from '../model/slide-page'
import { createFrameOf } from '../model/table-frames'
import { ApiTheme } from './theme'

/** A page, whose items are its drawings from back to front. */
abstract class ApiPage<Page extends SlidePage> extends ApiObject<Page> {
  GetCount(): number {
    return this.element.drawings.length
  }

  GetItem(index: unknown): ApiObject | null {
    // An index that is not a number becomes -1, where an array has no element.
    return wrapObject(this.element.drawings[asNumber(index) ?? -1])
  }

  /** Adds a drawing or table that is not in the presentation yet. Returns whether it was added. */
  AddItem(item: unknown, index?: unknown): boolean {
    const page = this.element
    const drawing = drawingFor(item, page)
    if (!drawing) return false
    return change([], false, () => {
      addDrawing(page, drawing, indexIn(index, page.drawings.length))
      return true
    })
  }

  Remove(): boolean {
    const page = this.element
    const { presentation } = page
    if (!presentation?.allPages.includes(page)) return false
    return changePages([page], () => {
      // Removing a slide shifts the numbers of those behind it, and links name their target slide
      // by number, so the removal runs inside `keepingLinks`.
      keepingLinks(presentation, () => removePage(presentation, page))
      // Looks at the list again instead of assuming success, so the result is false if the page is
      // still there.
      return !presentation.allPages.includes(page)
    })
  }
}

/** Changes whole pages. Returns false if another user holds one of them. */
function changePages(pages: readonly SlidePage[], step: () => boolean): boolean {
  // The lock is checked first, and `step` does not run if it is held.
  return !coEditing.isLocked(check => checkPages(check, pages, 'page')) && change([], false, step)
}

/**
 * Returns the drawing to add for a script's item. A table gets a new frame; a drawing that already
 * has a parent or a group gives undefined, so adding the same shape twice fails the second time.
 */
function drawingFor(item: unknown, { size }: SlidePage): GraphicObjectBase | undefined {
  const element = item instanceof ApiObject ? item.element : undefined
  if (element instanceof Table) {
    // A table whose parent has an owner is already placed somewhere, and a second frame would
    // share it.
    if (element.parent && 'owner' in element.parent && element.parent.owner) return undefined
    const width = element.grid.reduce((sum, column) => sum + column, 0)
    // Centres the table and puts its top at a fifth of the page height. Columns of 40 and 60 on a
    // page 254 wide give x = (254 - 100) / 2 = 77.
    const box = { x: (size.width - width) / 2, y: size.height / 5, width, height: 1 }
    // The frame is made outside the history, so undo has just its insertion to revert.
    return runWithoutHistory(() => createFrameOf(element, box))
  }
  return element instanceof GraphicObjectBase && !element.parent && !element.group ? element : undefined
}

export class ApiSlide extends ApiPage<Slide> {
  protected readonly kindName = 'slide'

  private get isInPresentation(): boolean {
    const { presentation, index } = this.element
    // Compares the object itself, because the index of a removed or copied slide may belong to
    // another one.
    return presentation?.slides[index] === this.element
  }

  GetLayout(): ApiObject | null {
    return wrapObject(this.element.layout)
  }

  /** Adds a comment at a position in EMU. Returns false if it has no text. */
  AddComment(x: unknown, y: unknown, text: unknown, author?: unknown, userId?: unknown): boolean {
    const slide = this.element
    if (typeof text !== 'string' || text === '') return false
    const { name = '', id = '' } = slide.presentation?.editor?.user ?? {}
    const now = platform.now()
    // `getTimezoneOffset` returns UTC minus local time in minutes. Two hours east of UTC it is
    // -120, so `time` is `now` plus 7,200,000 ms, while `utcTime` stays `now`.
    const data = new CSlideCommentData({
      text,
      userName: textOr(author, name),
      userId: textOr(userId, id),
      time: String(now - new Date(now).getTimezoneOffset() * 60_000),
      utcTime: String(now),
      guid: createGuid(),
    })
    // Positions are kept in millimetres: 36000 EMU become 1. A missing or unusable number counts
    // as 0.
    const [left, top] = [(asNumber(x) ?? 0) / emuPerMillimetre, (asNumber(y) ?? 0) / emuPerMillimetre]
    return change([], false, () => {
      commentList.insert(slide, slide.slideComments.length, [new CSlideComment(data.share(), left, top)])
      return true
    })
  }

  GroupDrawings(list: unknown): ApiObject | null {
    const slide = this.element
    // Items that are not drawings stay in the list as undefined, so the comparison of lengths
    // below notices them. For a shape and a string, one member remains of two, and the result is
    // null.
    const drawings = Array.isArray(list)
      ? list.map(item => (item instanceof ApiDrawing ? item.element : undefined))
      : []
    const members = drawings.filter(drawing => drawing !== undefined && slide.drawings.includes(drawing))
    if (members.length === 0 || members.length < drawings.length) return null
    return change(
      members.filter(drawing => drawing !== undefined),
      null,
      () =>
        keepSelection(() => {
          const { controller } = drawingsOn(slide)
          clearSelection(controller)
          for (const drawing of members) if (drawing) selectDrawing(controller, drawing, 0)
          groupSelection(controller)
          const [group] = controller.selectedDrawings
          clearSelection(controller)
          // If grouping was not possible, as with a title placeholder, the first selected drawing
          // is not a group, and the script gets null.
          return group instanceof CShapeGroup ? wrapObject(group) : null
        }),
    )
  }

  /** Moves the slide to `position`, its index after the move. Returns false if the slide can't be moved there. */
  MoveTo(position: unknown): boolean {
    const slide = this.element
    const { presentation } = slide
    // Anything that is not a number becomes -1 and is refused below, as are fractions such as 1.5.
    const index = asNumber(position) ?? -1
    if (!presentation || !this.isInPresentation || !Number.isInteger(index)) return false
    if (index < 0 || index >= presentation.slides.length) return false
    return changePages([slide], () => {
      keepingLinks(presentation, () => {
        // Removing first makes `index` the place after the move: A moved to 2 in A, B, C leaves B,
        // C and is then inserted behind them.
        presentationLists.slides.remove(presentation, slide.index)
        presentationLists.slides.insert(presentation, index, [slide])
      })
      return true
    })
  }

  Copy(): ApiSlide {
    // The copy is not in the slide list yet; a script adds it with `AddItem` of the presentation.
    return new ApiSlide(copySlide(this.element))
  }

  /** Returns the slide as JSON, optionally with its layout, its master, and all layouts of that master. */
  ToJSON(layouts?: unknown, masters?: unknown, allLayouts?: unknown): string {
    // Only the value true includes a part; other truthy values such as 1 leave it out.
    const included = { layouts: layouts === true, masters: masters === true, allLayouts: allLayouts === true }
    return writeJson(writer => writeSlide(writer, this.element, included))
  }
}

export class ApiLayout extends ApiPage<SlideLayout> {
  protected readonly kindName = 'layout'

  Copy(): ApiLayout {
    return new ApiLayout(copyLayout(this.element))
  }

  ToJSON(): string {
    return writeJson(writer => writeLayout(writer, this.element))
  }
}

export class ApiMaster extends ApiPage<MasterSlide> {
  protected readonly kindName = 'master'

  GetLayouts(): readonly ApiLayout[] {
    return this.element.layouts.map(layout => new ApiLayout(layout))
  }

  GetTheme(): ApiTheme | null {
    const { theme } = this.element
    // The wrapper also gets the master, because schemes are read from the theme but a theme is
    // applied to a master.
    return theme ? new ApiTheme(theme, this.element) : null
  }

  Copy(): ApiMaster {
    return new ApiMaster(copyMaster(this.element))
  }

  ToJSON(withLayouts?: unknown): string {
    return writeJson(writer => writeMaster(writer, this.element, withLayouts === true))
  }
}

registerApiClass(element => {
  if (element instanceof Slide) return new ApiSlide(element)
  if (element instanceof SlideLayout) return new ApiLayout(element)
  return element instanceof MasterSlide ? new ApiMaster(element) : undefined
})
