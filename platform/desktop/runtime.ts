import { App } from './App'
import { IpcMain } from './IpcMain'
import { WebRequest } from './net/WebRequest'
import { Schemes } from './Schemes'

// What Electron has once in a process.
export const app = new App()
export const ipcMain = new IpcMain()
export const protocol = new Schemes()
export const webRequest = new WebRequest()
