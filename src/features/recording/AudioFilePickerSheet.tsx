import { useEffect, useRef, useState } from "react";
import CheckIcon from "~icons/material-symbols/check-rounded";
import FolderIcon from "~icons/material-symbols/folder-open-outline-rounded";
import SoundIcon from "~icons/material-symbols/music-note-rounded";
import PauseIcon from "~icons/material-symbols/pause-rounded";
import PlayIcon from "~icons/material-symbols/play-arrow-rounded";
import PhoneIcon from "~icons/material-symbols/smartphone-outline";
import { collectionChangeCounter } from "../../core/db/appDatabaseProvider";
import { useAtomValue } from "../../core/state/atom";
import { type LoadedAtom, loaded } from "../../core/state/loaded";
import { mediaStoreProvider } from "../../core/state/services";
import { formatByteSize } from "../../core/text/formatByteSize";
import { classes } from "../../core/ui/classes";
import { useText } from "../../core/ui/useText";
import { Button } from "../../core/ui/widgets/Button";
import { EmptyState } from "../../core/ui/widgets/EmptyState";
import { IconButton } from "../../core/ui/widgets/IconButton";
import { LoadedView } from "../../core/ui/widgets/LoadedView";
import { SearchField } from "../../core/ui/widgets/SearchField";
import { Sheet } from "../../core/ui/widgets/Sheet";
import { VirtualList } from "../../core/ui/widgets/VirtualList";
import { pickFile } from "../../platform/pickFile";
import { openDevicePlayer, type SoundPlayer } from "../../platform/SoundPlayer";
import { texts } from "./texts";

const soundFile = /\.(mp3|m4a|wav|aac|ogg|flac|weba)$/i;

/** The names of all sounds in the collection, sorted. */
const soundNamesProvider: LoadedAtom<string[]> = loaded(async (get) => {
  get(collectionChangeCounter);
  return (await get(mediaStoreProvider).names()).filter((name) => soundFile.test(name)).sort();
});

/** Chooses a sound from the collection, or a file from the phone. */
export function AudioFilePickerSheet({ onChoose }: { onChoose: (file: File) => void }) {
  const say = useText();
  const store = useAtomValue(mediaStoreProvider);
  const { data: names } = useAtomValue(soundNamesProvider);
  const [search, setSearch] = useState("");
  const [selectedFile, setSelectedFile] = useState<File>();
  const query = search.trim().toLowerCase();
  const select = async (name: string) => {
    const content = await store.read(name);
    if (content) setSelectedFile(new File([content], name, { type: content.type }));
  };
  const fromPhone = async () => {
    const file = await pickFile({ accept: "audio/*" });
    if (file) onChoose(file);
  };
  return (
    <Sheet title={say(texts.pickFile)}>
      <div className="flex h-[62dvh] flex-col gap-3">
        <Button kind="secondary" wide icon={<PhoneIcon className="text-xl" />} onClick={fromPhone}>
          {say(texts.fromPhone)}
        </Button>
        {names?.length !== 0 && (
          <SearchField value={search} onChange={setSearch} placeholder={say(texts.search)} />
        )}
        <div className="min-h-0 flex-1 overflow-y-auto overscroll-y-contain">
          <LoadedView of={soundNamesProvider}>
            {(names) => {
              const visibleNames = names.filter((name) => name.toLowerCase().includes(query));
              if (visibleNames.length === 0)
                return <EmptyState icon={<FolderIcon />} title={say(texts.noFiles)} />;
              return (
                <VirtualList
                  items={visibleNames}
                  query={query}
                  keyOf={(name) => name}
                  estimatedHeight={64}
                  gap={8}
                >
                  {(name) => (
                    <AudioFileRow
                      name={name}
                      isSelected={name === selectedFile?.name}
                      onTap={() => select(name)}
                    />
                  )}
                </VirtualList>
              );
            }}
          </LoadedView>
        </div>
        {selectedFile && <SelectedFile file={selectedFile} onTake={() => onChoose(selectedFile)} />}
      </div>
    </Sheet>
  );
}

interface AudioFileRowProps {
  name: string;
  isSelected: boolean;
  onTap: () => void;
}

function AudioFileRow({ name, isSelected, onTap }: AudioFileRowProps) {
  const store = useAtomValue(mediaStoreProvider);
  const [size, setSize] = useState<number>();
  // Only read for visible rows, because a collection may contain ten thousand sounds.
  useEffect(() => {
    store.read(name).then(
      (file) => setSize(file?.size),
      () => setSize(undefined),
    );
  }, [store, name]);
  return (
    <button
      type="button"
      aria-pressed={isSelected}
      onClick={onTap}
      className={classes(
        "flex min-h-14 w-full items-center gap-3 rounded-2xl border px-3 py-2 text-left transition-colors duration-150",
        isSelected ? "border-brand bg-brand-soft" : "border-line/60 bg-surface",
      )}
    >
      <SoundIcon className="shrink-0 text-brand text-xl" />
      <span className="min-w-0 flex-1">
        <span className="line-clamp-2 font-semibold text-sm">{name}</span>
        <span className="text-muted text-xs">
          {name.split(".").at(-1)!.toUpperCase()}
          {size !== undefined && ` · ${formatByteSize(size)}`}
        </span>
      </span>
      {isSelected && <CheckIcon className="shrink-0 text-brand text-xl" />}
    </button>
  );
}

/** Plays the selected sound before the learner uses it, because file names say little. */
function SelectedFile({ file, onTake }: { file: File; onTake: () => void }) {
  const say = useText();
  const player = useRef<SoundPlayer>(undefined);
  const [isPlaying, setPlaying] = useState(false);
  useEffect(() => {
    player.current = openDevicePlayer(file, { onPosition: () => {}, onEnd: () => setPlaying(false) });
    setPlaying(false);
    return () => player.current?.close();
  }, [file]);
  const toggle = () => {
    if (isPlaying) player.current?.pause();
    else player.current?.play(0).catch(() => setPlaying(false));
    setPlaying(!isPlaying);
  };
  return (
    <div className="flex flex-wrap items-center gap-2 rounded-xl bg-raised py-2 pr-2 pl-1">
      <IconButton
        icon={isPlaying ? <PauseIcon /> : <PlayIcon />}
        label={say(isPlaying ? texts.pause : texts.play)}
        onClick={toggle}
        className="text-brand"
      />
      <p className="min-w-24 flex-1">
        <span className="line-clamp-2 font-semibold text-sm">{file.name}</span>
        <span className="text-muted text-xs">{say(texts.chosen(formatByteSize(file.size)))}</span>
      </p>
      <Button onClick={onTake} className="ml-auto px-4">
        {say(texts.takeFile)}
      </Button>
    </div>
  );
}
