import { $ } from 'platform/page';
import { scanTemplate } from 'platform/template-scan';
import { loadModule } from 'qv/core/load-module';
import 'qv/utils/global-template-util';
import 'qv/utils/template-util';

/** Turns data into HTML text. A list is rendered once per element. */
export type Template = (data?: unknown, helpers?: object) => string;

/** A template itself, the selector of one in the page ("#row"), or a template's name or module id. */
export type TemplateSource = Template | string;

const ID_PREFIX = 'template!';
const FIRST_ERROR_STATUS = 400;
const LAST_ERROR_STATUS = 599;

/** Where templates that are not part of the bundle are fetched from, relative to the start page. */
export const templatePaths = { QV_TEMPLATES: 'templates/themes/brenic' };

const defined = new Map<string, Template>();
const fetched = new Map<string, Promise<Template>>();

/** The module id of a template: its name after "template!". */
export function toTemplateId(name: string): string {
  return name.includes(ID_PREFIX) ? name : ID_PREFIX + name;
}

function toTemplateName(id: string): string {
  return id.replace(ID_PREFIX, '');
}

/** Compiles a template of the app's own and registers it under the name by which other templates refer to it. */
export function defineTemplate(name: string, text: string): Template {
  // The engine refuses an empty text, and would try a plain one as a selector. A comment tag prevents both.
  const template: Template = $.templates(name, `${text}{{!-- --}}`);
  defined.set(name, template);
  return template;
}

/** The template, if it can be had without loading anything. */
export function resolveTemplate(source: TemplateSource): Template | undefined {
  if (typeof source === 'function') return source;
  if (source.includes('#')) return (data, helpers) => $.templates(source).render(data, helpers);
  return defined.get(toTemplateName(source));
}

/** A template by its name or module id, with its sub-templates and classes: from the bundle, else from the server. */
export async function loadTemplate(id: string): Promise<Template> {
  const name = toTemplateName(id);
  if (!defined.has(name)) await import('qv/core/template-catalog');
  let template = fetched.get(name) ?? defined.get(name);
  if (!template) {
    template = fetchTemplate(name);
    fetched.set(name, template);
    template.catch(() => {
      fetched.delete(name);
      defined.delete(name);
    });
  }
  return template;
}

async function fetchTemplate(name: string): Promise<Template> {
  const address = `${name.replace(/^QV_TEMPLATES/, templatePaths.QV_TEMPLATES)}.html`;
  const xhr = await get(address);
  if (xhr.status >= FIRST_ERROR_STATUS && xhr.status <= LAST_ERROR_STATUS) throw notFound(name, address, xhr);
  if (!xhr.responseText) console.warn(`Template at ${address} is empty.`);

  const template = defineTemplate(name, xhr.responseText.trim());
  const { templates, classes } = scanTemplate(xhr.responseText);
  // Templates may include each other, so one that is defined already is not waited for.
  const missing = templates.filter((sub) => !defined.has(sub));
  await Promise.all([...missing.map(loadTemplate), ...classes.map(loadModule)]);
  return template;
}

/** Unlike `fetch`, this can read the files of a page that was opened from the device. */
function get(address: string): Promise<XMLHttpRequest> {
  return new Promise((resolve, reject) => {
    const xhr = new XMLHttpRequest();
    xhr.onload = () => resolve(xhr);
    xhr.onerror = () => reject(Object.assign(new Error(`Could not reach the template at ${address}.`), { xhr }));
    xhr.open('GET', address);
    xhr.send();
  });
}

function notFound(name: string, address: string, xhr: XMLHttpRequest): Error {
  const known = Array.from(defined.keys(), (other) => `\n   ${other}`).join('');
  const message =
    `Tried loading a sub template called '${name}' but failed.\n\n` +
    `There may be a problem with one of the tmpl attribtues in one of the following: ${known}\n\n` +
    `Is ${name}\n\nURL: ${address} HTTP status: ${xhr.status}`;
  return Object.assign(new Error(message), { xhr });
}
