/* Behind what the game knows of RAM. */
OUTPUT_ARCH(mips)
ENTRY(machine_start)
SECTIONS {
    . = 0x80B00000;
    .text : { KEEP(*(.start)) *(.text .text.*) }
    .data : {
        *(.rodata .rodata.* .data .data.* .sdata*)
        . = ALIGN(4);
        machine_constructors = .;
        KEEP(*(.ctors .ctors.* .init_array .init_array.*))
        machine_constructors_end = .;
        . = ALIGN(16);
    }
    .bss : { *(.bss .bss.* .sbss* COMMON) . = ALIGN(16); machine_end = .; }
    /DISCARD/ : { *(*) }
}
