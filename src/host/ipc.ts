/*
 * Connects channels from the page to functions of the host, and lets a call through only after
 * `checkSender` has accepted the frame it comes from. `listen` takes messages without a reply,
 * `answer` and `answerWindow` return a result, and `registerIpcHandlers` turns a nested object of
 * functions into channels.
 */
import { ipcMain, type WebContents, type WebFrameMain } from '#electron'
import type { PageMessages, Requests } from './channels'
import { log } from './log'
import { isOwnTopPage } from './ownPages'

type Sender = { sender: WebContents; senderFrame: WebFrameMain | null }
type Operation = (...values: unknown[]) => unknown

function checkSender({ senderFrame }: Sender) {
  if (!isOwnTopPage(senderFrame)) throw new Error('Only the client’s own page may ask the host')
}

export function listen<Channel extends keyof PageMessages>(
  channel: Channel,
  action: (...values: PageMessages[Channel]) => unknown,
) {
  ipcMain.on(channel, async (event, ...values) => {
    try {
      checkSender(event)
      // The `await` lets the `catch` log a rejected promise too; the page gets no reply here.
      await action(...(values as PageMessages[Channel]))
    } catch (error) {
      log.error(channel, error)
    }
  })
}

export function answer<Channel extends keyof Requests>(channel: Channel, action: Requests[Channel]) {
  answerWindow(channel, (_window, ...values) => (action as Operation)(...values) as ReturnType<Requests[Channel]>)
}

/** The same as `answer`, but `action` also gets the window that asks. */
export function answerWindow<Channel extends keyof Requests>(
  channel: Channel,
  action: (window: WebContents, ...values: Parameters<Requests[Channel]>) => ReturnType<Requests[Channel]>,
) {
  ipcMain.handle(channel, (event, ...values) => {
    // A throw here rejects the page's request, and `action` doesn't run.
    checkSender(event)
    return action(event.sender, ...(values as Parameters<Requests[Channel]>))
  })
}

/** Registers a channel for each function in `record`, named by its path, as `sync.shell.beep`. */
export function registerIpcHandlers(record: object, prefix = '') {
  for (const [key, value] of Object.entries(record) as [string, unknown][]) {
    const path = prefix ? `${prefix}.${key}` : key
    if (typeof value === 'function') registerOperation(path, value as Operation)
    else if (typeof value === 'object' && value !== null) registerIpcHandlers(value, path)
  }
}

/**
 * A path with neither prefix gets no channel. Synchronous operations get only the page's values,
 * asynchronous ones get the sender first.
 */
function registerOperation(path: string, operation: Operation) {
  if (path.startsWith('sync.')) {
    log.info('注册同步函数----------》', path)
    ipcMain.on(path, (event, ...values) => {
      try {
        checkSender(event)
        event.returnValue = operation(...values)
      } catch (error) {
        log.error('同步处理失败: ', path, error)
        // Failure needs a `returnValue` too, since the page stands still until it gets one.
        event.returnValue = { error: (error as Error).message }
      }
    })
  } else if (path.startsWith('async.')) {
    log.info('注册异步函数----------》', path)
    ipcMain.handle(path, (event, ...values) => {
      checkSender(event)
      return operation(event.sender, ...values)
    })
  }
}
