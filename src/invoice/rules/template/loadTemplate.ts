import { parseJson } from '@/core/json';
import { type InvoiceTranslate, invoiceTextsFor, normalizeInvoiceLanguage } from '../invoiceTexts';
import { ALIGN_SHARE } from '../page';
import {
  INVOICE_LAYER_ORDER,
  type InvoiceElement,
  type InvoiceShop,
  type InvoiceTemplate,
  newInvoiceElement,
} from './elements';
import { isPictureUri } from './imageSize';
import { INVOICE_TEMPLATES } from './layouts';

interface TemplateContext {
  /** The app's; a stored template names its own. */
  language: string;
  company: { title?: string | null; location?: string | null };
  logo?: string | null;
}

const NO_SHOP: InvoiceShop = {
  name: '',
  address: '',
  phone: '',
  email: '',
  website: '',
  registrationNo: '',
  taxNo: '',
};

const fieldsOf = (value: unknown): Record<string, unknown> => (typeof value === 'object' ? { ...value } : {});
const textOf = (value: unknown) => (typeof value === 'string' || typeof value === 'number' ? String(value) : undefined);

/** The fields of `defaults`, each as `read` makes it of the stored one. */
function readLike<Shape extends object>(defaults: Shape, stored: unknown, read: typeof readField): Shape {
  const fields = fieldsOf(stored);
  const entries = Object.entries(defaults).map(([name, fallback]) => [name, read(fields[name], fallback, name)]);
  return { ...defaults, ...Object.fromEntries(entries) };
}

const readWords = <Words extends object>(defaults: Words, stored: unknown) =>
  readLike(defaults, stored, (value, fallback) => textOf(value) ?? fallback);

/** Missing numbers and labels take the kind's default. A missing text, colour or switch is empty or off. */
function readField(value: unknown, fallback: unknown, name: string): unknown {
  if (typeof fallback === 'number') {
    const number = Number.parseFloat(textOf(value) ?? '');
    return Number.isFinite(number) && (name !== 'fontSize' || number > 0) ? number : fallback;
  }
  if (typeof fallback === 'boolean') return Boolean(value);
  if (name === 'labels') return readWords(fieldsOf(fallback), value);
  const text = textOf(value) ?? '';
  return name === 'align' && !Object.hasOwn(ALIGN_SHARE, text) ? fallback : text;
}

/** Nothing for an entry of a kind that cannot be drawn. */
function readElement(stored: unknown, t: InvoiceTranslate): InvoiceElement[] {
  const { type } = fieldsOf(stored);
  const kind = INVOICE_LAYER_ORDER.find((known) => known === type);
  return kind ? [readLike(newInvoiceElement(kind, t), stored, readField)] : [];
}

const withShopDefaults = (stored: unknown) => readWords(NO_SHOP, stored);

/** The outlet's design, from JSON text or a record. Never fails: anything unusable gives the classic layout. */
export function loadInvoiceTemplate(stored: unknown, context: TemplateContext): InvoiceTemplate {
  const design = fieldsOf(typeof stored === 'string' ? parseJson(stored) : stored);
  if (Array.isArray(design.elements)) {
    const language = normalizeInvoiceLanguage(textOf(design.language) || context.language);
    const t = invoiceTextsFor(language);
    const elements = design.elements.flatMap((element) => readElement(element, t));
    return { version: 1, language, shop: withShopDefaults(design.shop), elements };
  }
  const language = normalizeInvoiceLanguage(context.language);
  const shop = withShopDefaults({ name: context.company.title, address: context.company.location });
  const logo = context.logo && isPictureUri(context.logo) ? context.logo : '';
  return { version: 1, language, shop, elements: INVOICE_TEMPLATES.classic(invoiceTextsFor(language), shop, logo) };
}
