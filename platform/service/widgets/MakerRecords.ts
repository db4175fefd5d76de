import { join } from 'node:path'
import type { AnnouncementRecord, WorkOrder, WorkOrderReply } from '@/widgets/customer-service/records'
import type { InvoiceBill, InvoiceRequest } from '@/widgets/invoices/records'
import { RecordStore } from '../storage/RecordStore'
import { nowInSeconds } from '../storage/StoredComparison'
import { writeFileDurably } from '../storage/writeDurably'

export interface StoredOrder extends WorkOrder {
  uid: number
  work_order_replies: WorkOrderReply[]
}

/** A user's bill. Whether it is invoiced stands with the invoices only, so that an application is one write. */
export interface StoredBill extends Pick<InvoiceBill, 'id' | 'product' | 'amount' | 'created_utc'> {
  uid: number
  /** The id of the comparison that it charges for. */
  comparison?: number
}

export type NewBill = Pick<StoredBill, 'uid' | 'amount'> & Partial<Omit<StoredBill, 'id'>>

const PERSONAL_EDITION = 3

/** What the maker's CRM and billing services keep. */
export class MakerRecords {
  readonly orders: RecordStore<StoredOrder>
  readonly announcements: RecordStore<AnnouncementRecord>
  readonly bills: RecordStore<StoredBill>
  readonly invoices: RecordStore<InvoiceRequest & { id: number; uid: number }>
  readonly #images: RecordStore<{ id: number; name: string }>

  constructor(dataDir: string, log: (line: string) => void) {
    const folder = (name: string) => join(dataDir, 'crm', name)
    this.orders = new RecordStore(folder('orders'), log)
    this.announcements = new RecordStore(folder('announcements'), log)
    this.bills = new RecordStore(folder('bills'), log)
    this.invoices = new RecordStore(folder('invoices'), log)
    this.#images = new RecordStore(folder('images'), log)
  }

  addReply(order: StoredOrder, reply: WorkOrderReply, status = order.status): WorkOrderReply {
    this.orders.update(order, { status, work_order_replies: [...order.work_order_replies, reply] })
    return reply
  }

  addBill(bill: NewBill): StoredBill {
    return this.bills.create((id) => ({ id, product: PERSONAL_EDITION, created_utc: nowInSeconds(), ...bill }))
  }

  /** Stores a picture and gives its name. Whoever knows that may see the picture, so it cannot be guessed. */
  addImage(bytes: Uint8Array, extension: 'png' | 'jpg'): string {
    return this.#images.create((id) => {
      writeFileDurably(this.#images.path(id, 'image'), bytes)
      return { id, name: `${crypto.randomUUID()}.${extension}` }
    }).name
  }

  imagePath(name: string): string | undefined {
    const image = this.#images.all().find((other) => other.name === name)
    return image && this.#images.path(image.id, 'image')
  }
}
