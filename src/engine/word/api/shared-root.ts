/*
 * Turns a script's creation calls into calls of the helpers for each kind of object and returns
 * wrappers that the script can work with. Paragraphs, runs and tables are built here inside
 * `runWithoutHistory`, while the other calls pass their arguments straight to their helper.
 * Subclasses supply the text for which paragraphs are created and the settings for new tables.
 */
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { CBlockContainer } from '../blocks/block-container'
import { addText } from '../text/run/run-content'
import { CTextRun } from '../text/run/text-run'
import { ApiChart, createChart } from './chart'
import { type ApiImage, type ApiShape, createPicture, createShape } from './drawing'
import './hyperlink'
import { FormattingApi } from './formatting-root'
import { ApiParagraph } from './paragraph'
import { type ApiBullet, createNumbering } from './paragraph-props'
import { ApiRun } from './run'
import { type ApiTable, createTable, type NewTable } from './table'
import { createTextArt, type TextArtArguments } from './text-art'

/** Functions of `Api` in text documents and presentations. The objects that it creates aren't in any document yet. */
export abstract class SharedApi extends FormattingApi {
  /** Text for which new paragraphs are created. */
  protected abstract readonly text: CBlockContainer
  protected abstract get newTable(): NewTable

  CreateParagraph(): ApiParagraph {
    return new ApiParagraph(runWithoutHistory(() => this.text.createParagraph()))
  }

  CreateRun(text?: unknown): ApiRun {
    return runWithoutHistory(() => {
      const run = new CTextRun()
      // Text that isn't a string is ignored rather than converted, so `CreateRun(5)` returns an
      // empty run.
      if (typeof text === 'string') addText(run, text)
      return new ApiRun(run)
    })
  }

  CreateTable(columns: unknown, rows: unknown): ApiTable | null {
    // The getter is read before history is switched off, so only the building of the table runs
    // without it.
    const { newTable } = this
    return runWithoutHistory(() => createTable(columns, rows, newTable))
  }

  CreatePicture(address: unknown, width: unknown, height: unknown): ApiImage | null {
    return createPicture(address, width, height)
  }

  CreateChart(options: unknown): ApiChart | null {
    return createChart(options)
  }

  CreateShape(...shapeArguments: Parameters<typeof createShape>): ApiShape {
    return createShape(...shapeArguments)
  }

  CreateTextArt(...textArtArguments: TextArtArguments): ApiShape {
    return createTextArt(textArtArguments)
  }

  CreateNumbering(name?: unknown, start?: unknown): ApiBullet {
    return createNumbering(name, start)
  }
}
