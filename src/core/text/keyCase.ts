/** Converts `user_level`, as in databases and responses, to `userLevel`. */
export type CamelCase<Name extends string> = Name extends `${infer Head}_${infer Tail}`
  ? `${Head}${Capitalize<CamelCase<Tail>>}`
  : Name;

export type CamelKeys<Of> = { readonly [Name in keyof Of & string as CamelCase<Name>]: Of[Name] };

export const camelCase = (name: string) =>
  name.replace(/_(\w)/g, (_, letter: string) => letter.toUpperCase());
export const snakeCase = (name: string) => name.replace(/[A-Z]/g, (letter) => `_${letter.toLowerCase()}`);

const renamed = (record: object, rename: (name: string) => string) =>
  Object.fromEntries(Object.entries(record).map(([name, value]) => [rename(name), value]));

export const camelKeys = <Of extends object>(record: Of) => renamed(record, camelCase) as CamelKeys<Of>;
export const snakeKeys = (record: object): Record<string, unknown> => renamed(record, snakeCase);
