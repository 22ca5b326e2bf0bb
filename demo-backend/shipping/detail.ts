/*
 * Serves requests about a single shipment: its exchange rate, labels, mers, change record and
 * transport trace. Handlers that write first get the record from editableWaybill, those that read
 * get it from visibleWaybill. Rate, labels and mers are stored through the shared `change`
 * function, while a trace step is saved directly, together with the user and the time.
 */
import type { WaybillTrace } from '../../src/shipping/shipping.types'
import { actions, data, done, refuse } from '../actions'
import { editableWaybill, visibleWaybill } from '../flow/access'
import { checkBooksOpen } from '../flow/books'
import { changesOf, loggedChange } from '../flow/changes'
import { delayOf, tellOfDelay } from '../flow/delays'
import { waybillNotes, waybills, type StoredWaybill } from '../flow/records'
import { typedShipmentLabels, waybillFigures } from '../flow/shipments'
import { chosenMers, userName } from '../people'
import { noTrace } from '../seed/documents'
import { now } from '../time'
import { loggedFields } from './save'

const change = loggedChange('waybill', waybills, loggedFields)

/**
 * Copies just the keys of noTrace from the record, so other shipment fields stay out of the
 * answer. The id, step and last change are spread later and win over a trace field of the same
 * name.
 */
function traceOf(waybill: StoredWaybill) {
  const { id, lastTraceUserid, lastTraceTime } = waybill
  const fields = Object.fromEntries(Object.keys(noTrace).map((key) => [key, waybill[key as keyof WaybillTrace]]))
  const last = { lastTraceUsername: userName(lastTraceUserid), lastTraceTime }
  return { ...(fields as unknown as WaybillTrace), id, step: waybillFigures(waybill).step, ...last }
}

/** The newest file among the shipment's notes of some types. */
const fileOf = ({ id }: StoredWaybill, ...types: string[]) => {
  const note = waybillNotes
    .by('waybillInfoid', id)
    .filter(({ type, file }) => types.includes(type) && file)
    .at(-1)
  // The id of the note replaces an id that the file may have. Without a matching note the result
  // is undefined.
  return note && { ...note.file, id: note.id }
}

actions({
  'waybill/updateExchangeRate'(call) {
    call.need('account')
    const exchangeRate = Number(call.args.exchangeRate)
    // The negated comparison also refuses NaN, which a missing or mistyped rate becomes; isFinite
    // refuses Infinity.
    if (!(exchangeRate > 0) || !isFinite(exchangeRate)) refuse('汇率必须大于0')
    const waybill = editableWaybill(call, call.id)
    checkBooksOpen({ waybillid: waybill.id })
    change(waybill, { exchangeRate }, call)
    return data({ exchangeRate })
  },
  'waybill/editLabel'(call) {
    change(editableWaybill(call, call.id), { sysLabel: typedShipmentLabels(String(call.args.label ?? '')) }, call)
    return done()
  },
  'waybill/updateMers'(call) {
    const waybill = editableWaybill(call, call.args.waybillid)
    const { mers } = change(waybill, chosenMers(call.args.mers, waybill), call)
    return data({ mers })
  },
  'waybill/getChangeRecord': (call) => data(changesOf('waybill', visibleWaybill(call, call.id).id, call)),

  'waybill/getTrace'(call) {
    const waybill = visibleWaybill(call, call.id)
    return data({
      waybill: traceOf(waybill),
      baoguandan: fileOf(waybill, '报关单'),
      tidan: fileOf(waybill, '提单', '提(运)单'),
    })
  },
  'waybill/updateTraceStep'(call) {
    const { key, value } = call.args
    if (!(key in noTrace)) refuse('参数错误')
    const { id } = editableWaybill(call, call.id)
    // Read before the save, because tellOfDelay needs the delay as it was before this step.
    const delay = delayOf(id)
    const last = { lastTraceUserid: call.user.id, lastTraceTime: now() }
    const waybill = waybills.save({ id, [key]: String(value ?? ''), ...last })
    tellOfDelay(id, call, delay)
    return data(traceOf(waybill))
  },
})
