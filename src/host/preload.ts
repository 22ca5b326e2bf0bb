import { contextBridge, ipcRenderer, type IpcRendererEvent } from 'electron'
import type { RawBridge } from './channels'

const bridge: RawBridge = {
  send: (channel, ...values) => ipcRenderer.send(channel, ...values),
  invoke: (channel, ...values) => ipcRenderer.invoke(channel, ...values),
  sendSync: (channel, ...values) => ipcRenderer.sendSync(channel, ...values),
  listen: (channel, callback) => {
    const listener = (_event: IpcRendererEvent, ...values: unknown[]) => callback(...values)
    ipcRenderer.on(channel, listener)
    return () => {
      ipcRenderer.off(channel, listener)
    }
  },
}

contextBridge.exposeInMainWorld('velmoraHost', bridge)
