/*
 * Shows a note on the page, or passes a reply on to the popup of the annotation it answers. For a
 * reply, render and update still run the base class's work but return null, so the caller gets no
 * element to place.
 */
import type { AnnotationData } from '@viewer/core/annotationRecords'
import { AnnotationElement } from '../AnnotationElement'
import type { WidgetConfig, WidgetParameters } from '../AnnotationWidget'
import type { ElementParameters } from '../ElementParameters'
import type { PopupElement } from '../popup/PopupElement'
import { TextWidget } from './TextWidget'

/** A note, or a reply. A reply is never on the page: its element only keeps the thread it belongs to up to date. */
export class TextAnnotationElement extends AnnotationElement<TextWidget> {
  constructor(parameters: ElementParameters) {
    super(parameters)
    this.isResizeEnable = false
    this.buildView()
    this.loadAvatar((avatar) => this.setAvatar(avatar))
  }

  /**
   * Both are needed: a record that names another annotation but has a different reply type is
   * treated as a note.
   */
  get isReply(): boolean {
    return Boolean(this.data.inReplyTo) && this.data.replyType === 'R'
  }

  createWidget(parameters: WidgetParameters, config: WidgetConfig): TextWidget {
    return new TextWidget(parameters, config)
  }

  override updateViewByData(data: AnnotationData): void {
    this.loadAvatar((avatar) => this.setAvatar(avatar))
    if (this.isReply) this.#findThread()?.updateReply(data)
    super.updateViewByData(data)
  }

  override update(data: AnnotationData): HTMLElement | null {
    const container = super.update(data)
    return this.isReply ? null : container
  }

  override render(): HTMLElement | null {
    const container = super.render()
    if (!this.isReply) return container
    this.#findThread()?.updateReply(this.data)
    return null
  }

  /**
   * A reply keeps the rectangle of its record, since it has no place on the page from which a new
   * one could be taken.
   */
  override toJSON(): AnnotationData {
    const record = super.toJSON()
    return record.replyType === 'R' ? { ...record, rect: this.data.rect } : record
  }

  /**
   * Goes to the parent's popup; without an avatar, a parent or a popup nothing happens.
   */
  setAvatar(avatar?: string): void {
    if (avatar) this.getParentAnnotationElement()?.getPopupAnnotationElement()?.updateReplyAvatar(this.id, avatar)
  }

  /**
   * Gives nothing when the annotation answered can't be found, and callers then skip the update.
   */
  #findThread(): PopupElement | null | undefined {
    return this.annotationService.getAnnotationById(this.data.inReplyTo ?? '')?.getPopupAnnotationElement()
  }
}
