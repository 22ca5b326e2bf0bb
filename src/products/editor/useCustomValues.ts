import { ref, watch, type Ref } from 'vue'
import { toastOnError, useLoad, useReadsBeforeSubmit } from '@/foundation/kit'
import { utils } from '@/foundation/util'
import type { CustomFieldValue, ProductRow } from '../products.types'
import { getGroupFields, getProductFields, saveFieldValue } from './editor.api'
import type { ProductForm } from './productForm'

/** The custom fields of the product's group, with the product's values. */
export function useCustomValues(product: Ref<ProductForm>) {
  const fields = ref<CustomFieldValue[]>([])
  const stored = new Map<string, string>()
  const isTyped = ({ name, value }: CustomFieldValue) => (value || '') !== (stored.get(name) || '')

  /** The group's fields for a new product. A stored one keeps its fields until it is saved with the other group. */
  const ofGroup = useLoad(
    async () => {
      const { id, product_group_id: chosen } = product.value
      if (id) return { ok: true }
      fields.value = []
      return chosen ? getGroupFields(chosen) : { ok: true }
    },
    { take: (found) => (fields.value = structuredClone(found)), onFailure: 'empty' },
  )
  const readBeforeSubmit = useReadsBeforeSubmit()
  watch(
    () => !product.value.id && product.value.product_group_id,
    () => readBeforeSubmit('fields', Promise.race([ofGroup.reload(), utils.sleep(5000)])),
  )

  return {
    fields,
    ofGroup,
    typed: () => fields.value.filter(isTyped),
    markSaved(values = fields.value) {
      for (const { name, value } of values) stored.set(name, value)
    },
    /** Reads the fields again after a stored product has changed its group. */
    async readAgain(product: ProductRow) {
      fields.value = (await toastOnError(getProductFields(product)))?.data ?? []
    },
    /** For a product off the shelf, whose own save doesn't store custom fields. */
    saveValues: (productid: number, values: CustomFieldValue[]) =>
      Promise.all(values.map((field) => saveFieldValue({ ...field, productid }))),
  }
}
