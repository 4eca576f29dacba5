/** Reads and writes one type of value as JSON. `read` throws if the JSON has another type. */
export interface JsonCodec<Value, Json = unknown> {
  read(json: unknown): Value;
  write(value: Value): Json;
}

/** A JSON object with unknown members. */
export type JsonMap = Readonly<Record<string, unknown>>;

export function isJsonMap(json: unknown): json is JsonMap {
  return typeof json === "object" && json !== null && !Array.isArray(json);
}

function unexpected(expected: string, json: unknown): TypeError {
  return new TypeError(`Expected ${expected} in the JSON, found ${JSON.stringify(json)?.slice(0, 80)}`);
}

function plain<Value>(expected: string, fits: (json: unknown) => json is Value): JsonCodec<Value> {
  return {
    read(json) {
      if (!fits(json)) throw unexpected(expected, json);
      return json;
    },
    write: (value) => value,
  };
}

export const jsonText = plain("a text", (json) => typeof json === "string");
export const jsonBoolean = plain("true or false", (json) => typeof json === "boolean");
export const jsonNumber = plain("a number", (json) => typeof json === "number");
export const jsonMap = plain("an object", isJsonMap);
const jsonArray = plain("a list", (json): json is readonly unknown[] => Array.isArray(json));

/** Accepts any number, and drops its fraction. */
export const jsonInteger: JsonCodec<number> = {
  read: (json) => Math.trunc(jsonNumber.read(json)),
  write: jsonNumber.write,
};

/** An id, such as `jsonId<DeckId>()`. */
export const jsonId = <Id extends number>() => jsonInteger as JsonCodec<number> as unknown as JsonCodec<Id>;

/** Any value, unchanged. */
export const jsonAnything: JsonCodec<unknown> = { read: (json) => json, write: (value) => value };

export function jsonList<Value>(of: JsonCodec<Value>): JsonCodec<readonly Value[]> {
  return {
    read: (json) => jsonArray.read(json).map((item) => of.read(item)),
    write: (list) => list.map((item) => of.write(item)),
  };
}

export function jsonOneOf<Name extends string>(names: readonly Name[]): JsonCodec<Name> {
  return {
    read(json) {
      const found = names.find((name) => name === json);
      if (found) return found;
      throw new Error(`\`${json}\` is not one of the supported values: ${names.join(", ")}`);
    },
    write: (name) => name,
  };
}

interface Member<Value> extends JsonCodec<Value> {
  readonly isRequired?: true;
  /** The key in the JSON, if it differs from the member's name. */
  readonly key?: string;
}

export const required = <Value>(form: JsonCodec<Value>): Member<Value> => ({ ...form, isRequired: true });
export const named = <Value>(key: string, form: JsonCodec<Value>): Member<Value> => ({ ...form, key });

/**
 * An object with fixed members, written in the order given here. Members that are missing or null are not
 * passed to `create`, which fills in the defaults. Missing ones are written as null.
 */
export function jsonObject<Entity extends object>(
  create: (parts: Entity) => Entity,
  members: { readonly [Name in keyof Entity]-?: Member<NonNullable<Entity[Name]>> },
): JsonCodec<Entity, JsonMap> {
  const entries = Object.entries(members) as [keyof Entity & string, Member<unknown>][];
  return {
    read(json) {
      const object = jsonMap.read(json);
      const parts: Record<string, unknown> = {};
      for (const [name, member] of entries) {
        const value = object[member.key ?? name] ?? undefined;
        if (value !== undefined) parts[name] = member.read(value);
        else if (member.isRequired) throw new TypeError(`The JSON lacks "${member.key ?? name}"`);
      }
      return create(parts as Entity);
    },
    write: (entity) =>
      Object.fromEntries(
        entries.map(([name, member]) => {
          const value = entity[name];
          return [member.key ?? name, value === undefined ? null : member.write(value)];
        }),
      ),
  };
}
